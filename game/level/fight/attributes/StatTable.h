// All stats of a battle that bonuses can change or designers set. The list of types shows the comment above each stat.
//
//     STAT(modifier class, Float or Int, interface of its owners, name of the variable, attribute or None)
//     ATTRIBUTE(attribute that designers set, such as coneAngle in data/level/attributes)
//
// StatOwners.h defines the interfaces, StatModifiers.h the modifiers. WithStats adds a stat to a class.
// Files that include this one must define STAT or ATTRIBUTE before.
#ifndef STAT
#define STAT(modifier, kind, owner, variable, attribute)
#endif
#ifndef ATTRIBUTE
#define ATTRIBUTE(name)
#endif

// Maximum health.
STAT(MaxHealthModifier, Float, IMaxHealthVariableOwner, MaxHealth, None)
// Chance of a further effect of a hit, such as slowing: 0 to 1.
STAT(HitModifierChanceModifier, Float, IHitModifierChanceVariableOwner, HitModifierChance, HitModifierChance)
ATTRIBUTE(HitModifierChance)
// Splash damage: factor of the damage that enemies near the target take.
STAT(SplashDamageMultiplierModifier, Float, ISplashDamageMultiplierVariableOwner, SplashDamageMultiplier, SplashDamageMultiplier)
ATTRIBUTE(SplashDamageMultiplier)
// Radius of splash damage in world units.
STAT(SplashRadiusModifier, Float, ISplashRadiusVariableOwner, SplashRadius, SplashRadius)
ATTRIBUTE(SplashRadius)
// Factor of the radius of splash damage.
STAT(SplashRadiusMultiplierModifier, Float, ISplashRadiusMultiplierVariableOwner, SplashRadiusMultiplier, SplashRadiusMultiplier)
ATTRIBUTE(SplashRadiusMultiplier)
// Number of projectiles per shot.
STAT(ConcurrentProjectilesModifier, Int, IConcurrentProjectilesVariableOwner, ConcurrentProjectiles, None)
ATTRIBUTE(ConcurrentProjectileGain)
// Damage factor of all projectiles of a shot but the first.
STAT(ConcurrentProjectilesDamageMultiplierModifier, Float, IConcurrentProjectilesDamageMultiplierVariableOwner, ConcurrentProjectilesDamageMultiplier,
     None)
ATTRIBUTE(ConcurrentProjectilesDamageMultiplier)
// Number of delayed explosions after a hit.
STAT(MaxDelayedExplosionsModifier, Int, IMaxDelayedExplosionsVariableOwner, MaxDelayedExplosions, None)
ATTRIBUTE(MaxDelayedExplosionCount)
// Speed at which the shots of a burst follow each other: 2 is twice as fast.
STAT(BurstAttackSpeedModifier, Float, IBurstAttackSpeedVariableOwner, BurstAttackSpeed, None)
// Damage of a hit.
STAT(DamageModifier, Float, IDamageVariableOwner, Damage, Damage)
ATTRIBUTE(Damage)
// Number of enemies that a projectile pierces.
STAT(ProjectilePierceCountModifier, Int, IProjectileMaxPiercesVariableOwner, MaxPierces, PierceCount)
ATTRIBUTE(PierceCount)
// Number of new projectiles when a projectile splits.
STAT(ProjectileSplitSpawnProjectileCountModifier, Int, ISplitSpawnProjectileCountVariableOwner, SplitSpawnProjectileCount, None)
ATTRIBUTE(SplitSpawnProjectileCount)
// Number of passes of a sweeping laser or spray.
STAT(SweepCountModifier, Int, ISweepCountVariableOwner, SweepCount, SweepCount)
ATTRIBUTE(SweepCount)
// Greatest random deviation of a shot in degrees.
STAT(ProjectileDispersionAngleModifier, Float, IProjectileDispersionAngleVariableOwner, ProjectileDispersionAngle, None)
ATTRIBUTE(DispersionAngle)
// Angle of a spray in degrees.
STAT(ConeAngleModifier, Float, IConeAngleVariableOwner, ConeAngle, ConeAngle)
ATTRIBUTE(ConeAngle)
// Number of enemies to which a laser bounces.
STAT(LaserBounceCountModifier, Int, ILaserBounceCountVariableOwner, LaserBounceCount, LaserBounceCount)
ATTRIBUTE(LaserBounceCount)
// Damage bonus of a laser for each bounce: 0.1 adds 10%.
STAT(DamageBonusFractionPerBounceModifier, Float, IDamageBonusFractionPerBounceVariableOwner, DamageBonusFractionPerBounce, None)
ATTRIBUTE(LaserDamageBonusPerBounce)
// Seconds between two bounces of a laser.
STAT(LaserBounceDelayModifier, Float, ILaserBounceDelayVariableOwner, LaserBounceDelay, None)
ATTRIBUTE(LaserBounceDelay)
// Number of concurrent lasers.
STAT(ConcurrentLaserCountModifier, Int, IConcurrentLaserCountVariableOwner, ConcurrentLaserCount, None)
// Duration of burning and poison in seconds.
STAT(DotDurationModifier, Float, IDotDurationVariableOwner, DotDuration, None)
ATTRIBUTE(DotDuration)
// Duration of freezing in seconds.
STAT(FreezeDurationModifier, Float, IFreezeDurationVariableOwner, FreezeDuration, None)
ATTRIBUTE(FreezeDuration)
// Number of times that a projectile can split.
STAT(ProjectileSplitActivationsModifier, Int, IMaxSplitActivationsVariableOwner, MaxSplitActivations, SplitActivationCount)
ATTRIBUTE(SplitActivationCount)
// Fraction of the damage that projectiles keep when they split.
STAT(ProjectileSplitDamageKeptPctModifier, Float, ISplitDamageKeptPctVariableOwner, SplitDamageKeptPct, None)
ATTRIBUTE(SplitDamageKept)
// Seconds between two attacks.
STAT(CooldownModifier, Float, ICooldownVariableOwner, Cooldown, Cooldown)
ATTRIBUTE(Cooldown)
// Number of times that a projectile or laser is reflected by walls.
STAT(ReflectionCountModifier, Int, IReflectionCountVariableOwner, ReflectionCount, ReflectionCount)
ATTRIBUTE(ReflectionCount)
// Number of shots before a weapon reloads.
STAT(MagazineSizeModifier, Int, IMagazineSizeVariableOwner, MagazineSize, MagazineSize)
ATTRIBUTE(MagazineSize)
// Seconds of reloading.
STAT(ReloadTimeModifier, Float, IReloadTimeVariableOwner, ReloadTime, ReloadTime)
ATTRIBUTE(ReloadTime)
// Factor of the speed of a unit.
STAT(MovementSpeedModifier, Float, IMovementSpeedVariableOwner, MovementSpeed, None)
// Factor of the damage that a unit takes.
STAT(DamageTakenModifier, Float, IDamageTakenVariableOwner, DamageTaken, None)
// Number of shots per burst.
STAT(BurstProjectilesModifier, Int, IBurstProjectilesVariableOwner, BurstProjectiles, BurstProjectileGain)
ATTRIBUTE(BurstProjectileGain)
// Speed of projectiles in world units per second.
STAT(ProjectileSpeedModifier, Float, IProjectileSpeedVariableOwner, ProjectileSpeed, None)
ATTRIBUTE(ProjectileSpeed)
// Size of projectiles, or width of a laser.
STAT(ProjectileSizeModifier, Float, IProjectileSizeVariableOwner, ProjectileSize, ProjectileSize)
ATTRIBUTE(ProjectileSize)
// Chance that the hero dodges a hit: 0 to 1.
STAT(DodgeChanceModifier, Float, IDodgeChanceVariableOwner, DodgeChance, None)
// Chance of a critical hit: 0 to 1.
STAT(CriticalChanceModifier, Float, ICriticalChanceVariableOwner, CriticalChance, None)
ATTRIBUTE(CriticalChance)
// Factor of the force with which hits push enemies.
STAT(KnockBackForceMultiplierModifier, Float, IKnockBackForceMultiplierVariableOwner, KnockBackForceMultiplier, None)
ATTRIBUTE(KnockBackForceMultiplier)
// Damage factor of critical hits.
STAT(CriticalMultiplierModifier, Float, ICriticalDamageVariableOwner, CriticalMultiplier, None)
ATTRIBUTE(CriticalDamageMultiplier)
// Maximum shield of the hero. It absorbs damage before the health.
STAT(PlayerMaxShieldModifier, Float, IMaxShieldVariableOwner, MaxShield, None)
// Factor of the scrap that is found during a run and clears rubble. The reward of a run is defined in data/world/rewards/run.
STAT(RunCoinGainModifier, Float, IRunCoinGainVariableOwner, RunCoinGain, None)
// Number of cells under rubble that are unlocked at the start.
STAT(BuildAreaModifier, Int, IBuildAreaVariableOwner, BuildArea, None)
// Number of additional free rerolls of cards.
STAT(FreeRerollModifier, Int, IFreeRerollVariableOwner, FreeReroll, None)
// Number of hits of a laser on each enemy.
STAT(TotalHitsModifier, Int, ITotalHitsVariableOwner, TotalHits, TotalHits)
ATTRIBUTE(TotalHits)
// Power of the hero. The player's profile shows it.
STAT(HeroPowerModifier, Float, IHeroPowerVariableOwner, HeroPower, None)
ATTRIBUTE(HeroPower)
// Range as a fraction of the arena's depth.
STAT(MaxRelativeRangeModifier, Float, IMaxRelativeRangeVariableOwner, MaxRelativeRange, None)
ATTRIBUTE(RelativeRange)
// Damage factor of all concurrent lasers but the first.
STAT(SecondaryLaserDamageMultiplierModifier, Float, ISecondaryLaserDamageMultiplierVariableOwner, SecondaryLaserDamageMultiplier, None)
ATTRIBUTE(SecondaryLaserDamageMultiplier)
// Width factor of all concurrent lasers but the first.
STAT(SecondaryLaserSizeMultiplierModifier, Float, ISecondaryLaserSizeMultiplierVariableOwner, SecondaryLaserSizeMultiplier, None)
ATTRIBUTE(SecondaryLaserSizeMultiplier)
// Damage bonus for each consecutive hit on the same enemy: 0.1 adds 10%.
STAT(SingleTargetConsecutiveHitBonusModifier, Float, ISingleTargetConsecutiveHitBonusVariableOwner, SingleTargetConsecutiveHitBonus, None)
// Greatest damage bonus for consecutive hits on the same enemy.
STAT(SingleTargetConsecutiveHitMaxBonusModifier, Float, ISingleTargetConsecutiveHitMaxBonusVariableOwner, SingleTargetConsecutiveHitMaxBonus, None)
// Duration of an area in seconds.
STAT(AreaEffectDurationModifier, Float, IAreaEffectDurationVariableOwner, AreaEffectDuration, None)
ATTRIBUTE(AreaEffectDuration)
// Factor of the size of an area.
STAT(AreaEffectSizeMultiplierModifier, Float, IAreaEffectSizeMultiplierVariableOwner, AreaEffectSizeMultiplier, None)
// Width of a rectangular area.
STAT(AreaEffectBoxWidthModifier, Float, IAreaEffectBoxWidthVariableOwner, AreaEffectBoxWidth, None)
ATTRIBUTE(AreaEffectBoxWidth)
// Depth of a rectangular area.
STAT(AreaEffectBoxDepthModifier, Float, IAreaEffectBoxDepthVariableOwner, AreaEffectBoxDepth, None)
ATTRIBUTE(AreaEffectBoxDepth)
// Increase of an area's scale per second.
STAT(AreaEffectGrowthSpeedModifier, Float, IAreaEffectGrowthSpeedVariableOwner, AreaEffectGrowthSpeed, None)
// Greatest increase of an area's scale.
STAT(AreaEffectMaxGrowthModifier, Float, IAreaEffectMaxGrowthVariableOwner, AreaEffectMaxGrowth, None)
// Chance that an area appears after another one: 0 to 1.
STAT(AreaEffectChanceToApplyModifier, Float, IAreaEffectChanceToApplyVariableOwner, AreaEffectChanceToApply, None)
ATTRIBUTE(AreaEffectChanceToApply)
// Greatest distance of projectiles, as a fraction of the arena's depth.
STAT(MaxRelativeProjectileDistanceModifier, Float, IMaxRelativeProjectileDistanceVariableOwner, MaxRelativeProjectileDistance,
     MaxRelativeProjectileDistance)
ATTRIBUTE(MaxRelativeProjectileDistance)
// Greatest lifetime of projectiles in seconds.
STAT(MaxProjectileLifetimeModifier, Float, IMaxProjectileLifetimeVariableOwner, MaxProjectileLifetime, MaxProjectileLifetime)
ATTRIBUTE(MaxProjectileLifetime)
// Duration of one attack of a laser or spray in seconds.
STAT(AttackDurationModifier, Float, IAttackDurationVariableOwner, Duration, AttackDuration)
ATTRIBUTE(AttackDuration)

// Attributes that designers set and no bonus changes.
ATTRIBUTE(DamageFrequency)
ATTRIBUTE(SweepingAngle)
ATTRIBUTE(TargetCount)
ATTRIBUTE(SpeedEffectDuration)
ATTRIBUTE(DamageTakenEffectDuration)
ATTRIBUTE(BurnDuration)
ATTRIBUTE(RedirectCount)
ATTRIBUTE(DotDamagePerSecond)
ATTRIBUTE(ShotgunProjectileCount)
ATTRIBUTE(HealthGain)
ATTRIBUTE(ShieldGain)
ATTRIBUTE(CoinGain)
ATTRIBUTE(BurstGain)
ATTRIBUTE(LaserBounceRange)
ATTRIBUTE(AreaEffectRadius)

#undef STAT
#undef ATTRIBUTE

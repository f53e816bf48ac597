// Every number of a battle that bonuses may change or designers set, below what it is in a player's words.
//
//     STAT(modifier class, Float or Int, interface of whoever has the stat, its variable, attribute that it belongs to or None)
//     ATTRIBUTE(what designers set: coneAngle in data/level/attributes)
//
// The interfaces are made from it in StatOwners.h, the modifiers in StatModifiers.h. Who has a stat says so in the head of his class: see WithStats.
// Whoever includes this defines STAT or ATTRIBUTE first.
#ifndef STAT
#define STAT(modifier, kind, owner, variable, attribute)
#endif
#ifndef ATTRIBUTE
#define ATTRIBUTE(name)
#endif

// Health.
STAT(MaxHealthModifier, Float, IMaxHealthVariableOwner, MaxHealth, None)
// How often a hit has its special effect, such as cold.
STAT(HitModifierChanceModifier, Float, IHitModifierChanceVariableOwner, HitModifierChance, HitModifierChance)
ATTRIBUTE(HitModifierChance)
// The part of the damage that those beside the target take.
STAT(SplashDamageMultiplierModifier, Float, ISplashDamageMultiplierVariableOwner, SplashDamageMultiplier, SplashDamageMultiplier)
ATTRIBUTE(SplashDamageMultiplier)
// How far from the target others are hit, in units.
STAT(SplashRadiusModifier, Float, ISplashRadiusVariableOwner, SplashRadius, SplashRadius)
ATTRIBUTE(SplashRadius)
// How far from the target others are hit, as a part of the usual.
STAT(SplashRadiusMultiplierModifier, Float, ISplashRadiusMultiplierVariableOwner, SplashRadiusMultiplier, SplashRadiusMultiplier)
ATTRIBUTE(SplashRadiusMultiplier)
// Shots at once.
STAT(ConcurrentProjectilesModifier, Int, IConcurrentProjectilesVariableOwner, ConcurrentProjectiles, None)
ATTRIBUTE(ConcurrentProjectileGain)
// The damage of each of several shots at once.
STAT(ConcurrentProjectilesDamageMultiplierModifier, Float, IConcurrentProjectilesDamageMultiplierVariableOwner, ConcurrentProjectilesDamageMultiplier,
     None)
ATTRIBUTE(ConcurrentProjectilesDamageMultiplier)
// How often what was left behind explodes.
STAT(MaxDelayedExplosionsModifier, Int, IMaxDelayedExplosionsVariableOwner, MaxDelayedExplosions, None)
ATTRIBUTE(MaxDelayedExplosionCount)
// How fast the shots of one salvo follow each other.
STAT(BurstAttackSpeedModifier, Float, IBurstAttackSpeedVariableOwner, BurstAttackSpeed, None)
// Damage.
STAT(DamageModifier, Float, IDamageVariableOwner, Damage, Damage)
ATTRIBUTE(Damage)
// Enemies that a shot goes through.
STAT(ProjectilePierceCountModifier, Int, IProjectileMaxPiercesVariableOwner, MaxPierces, PierceCount)
ATTRIBUTE(PierceCount)
// Splinters into which a shot bursts.
STAT(ProjectileSplitSpawnProjectileCountModifier, Int, ISplitSpawnProjectileCountVariableOwner, SplitSpawnProjectileCount, None)
ATTRIBUTE(SplitSpawnProjectileCount)
// How often a cone of fire sweeps to and fro.
STAT(SweepCountModifier, Int, ISweepCountVariableOwner, SweepCount, SweepCount)
ATTRIBUTE(SweepCount)
// The angle over which several shots spread.
STAT(ProjectileDispersionAngleModifier, Float, IProjectileDispersionAngleVariableOwner, ProjectileDispersionAngle, None)
ATTRIBUTE(DispersionAngle)
// How wide a cone of fire is.
STAT(ConeAngleModifier, Float, IConeAngleVariableOwner, ConeAngle, ConeAngle)
ATTRIBUTE(ConeAngle)
// Enemies to whom a ray or lightning jumps on.
STAT(LaserBounceCountModifier, Int, ILaserBounceCountVariableOwner, LaserBounceCount, LaserBounceCount)
ATTRIBUTE(LaserBounceCount)
// How much stronger a ray gets with each jump.
STAT(DamageBonusFractionPerBounceModifier, Float, IDamageBonusFractionPerBounceVariableOwner, DamageBonusFractionPerBounce, None)
ATTRIBUTE(LaserDamageBonusPerBounce)
// Seconds between two jumps of a ray.
STAT(LaserBounceDelayModifier, Float, ILaserBounceDelayVariableOwner, LaserBounceDelay, None)
ATTRIBUTE(LaserBounceDelay)
// Rays at once.
STAT(ConcurrentLaserCountModifier, Int, IConcurrentLaserCountVariableOwner, ConcurrentLaserCount, None)
// For how long fire and venom go on.
STAT(DotDurationModifier, Float, IDotDurationVariableOwner, DotDuration, None)
ATTRIBUTE(DotDuration)
// For how long the frozen stand still.
STAT(FreezeDurationModifier, Float, IFreezeDurationVariableOwner, FreezeDuration, None)
ATTRIBUTE(FreezeDuration)
// How often a shot may burst.
STAT(ProjectileSplitActivationsModifier, Int, IMaxSplitActivationsVariableOwner, MaxSplitActivations, SplitActivationCount)
ATTRIBUTE(SplitActivationCount)
// The part of the damage that splinters keep.
STAT(ProjectileSplitDamageKeptPctModifier, Float, ISplitDamageKeptPctVariableOwner, SplitDamageKeptPct, None)
ATTRIBUTE(SplitDamageKept)
// Seconds between two attacks: less is faster.
STAT(CooldownModifier, Float, ICooldownVariableOwner, Cooldown, Cooldown)
ATTRIBUTE(Cooldown)
// How often a shot comes back from the walls.
STAT(ReflectionCountModifier, Int, IReflectionCountVariableOwner, ReflectionCount, ReflectionCount)
ATTRIBUTE(ReflectionCount)
// Shots before a tower reloads.
STAT(MagazineSizeModifier, Int, IMagazineSizeVariableOwner, MagazineSize, MagazineSize)
ATTRIBUTE(MagazineSize)
// Seconds that reloading takes.
STAT(ReloadTimeModifier, Float, IReloadTimeVariableOwner, ReloadTime, ReloadTime)
ATTRIBUTE(ReloadTime)
// How fast somebody walks.
STAT(MovementSpeedModifier, Float, IMovementSpeedVariableOwner, MovementSpeed, None)
// How much of all damage somebody takes.
STAT(DamageTakenModifier, Float, IDamageTakenVariableOwner, DamageTaken, None)
// Shots of one salvo.
STAT(BurstProjectilesModifier, Int, IBurstProjectilesVariableOwner, BurstProjectiles, BurstProjectileGain)
ATTRIBUTE(BurstProjectileGain)
// How fast shots fly.
STAT(ProjectileSpeedModifier, Float, IProjectileSpeedVariableOwner, ProjectileSpeed, None)
ATTRIBUTE(ProjectileSpeed)
// How large shots are.
STAT(ProjectileSizeModifier, Float, IProjectileSizeVariableOwner, ProjectileSize, ProjectileSize)
ATTRIBUTE(ProjectileSize)
// The chance that a blow misses the warden.
STAT(DodgeChanceModifier, Float, IDodgeChanceVariableOwner, DodgeChance, None)
// The chance of a critical hit.
STAT(CriticalChanceModifier, Float, ICriticalChanceVariableOwner, CriticalChance, None)
ATTRIBUTE(CriticalChance)
// How far hits push enemies back.
STAT(KnockBackForceMultiplierModifier, Float, IKnockBackForceMultiplierVariableOwner, KnockBackForceMultiplier, None)
ATTRIBUTE(KnockBackForceMultiplier)
// The damage of critical hits.
STAT(CriticalMultiplierModifier, Float, ICriticalDamageVariableOwner, CriticalMultiplier, None)
ATTRIBUTE(CriticalDamageMultiplier)
// The warden's shield, which is lost before his health.
STAT(PlayerMaxShieldModifier, Float, IMaxShieldVariableOwner, MaxShield, None)
// Scrap, with which rubble is cleared during a night. The coins that a night pays stand in data/world/rewards/run.
STAT(RunCoinGainModifier, Float, IRunCoinGainVariableOwner, RunCoinGain, None)
// Places under rubble that are clear from the start.
STAT(BuildAreaModifier, Int, IBuildAreaVariableOwner, BuildArea, None)
// Second looks at the cards of a draft that cost nothing.
STAT(FreeRerollModifier, Int, IFreeRerollVariableOwner, FreeReroll, None)
// How often a lasting ray hits.
STAT(TotalHitsModifier, Int, ITotalHitsVariableOwner, TotalHits, TotalHits)
ATTRIBUTE(TotalHits)
// The power of the hero that his profile shows.
STAT(HeroPowerModifier, Float, IHeroPowerVariableOwner, HeroPower, None)
ATTRIBUTE(HeroPower)
// Range, as a part of the arena's depth.
STAT(MaxRelativeRangeModifier, Float, IMaxRelativeRangeVariableOwner, MaxRelativeRange, None)
ATTRIBUTE(RelativeRange)
// The damage of further rays, as a part of that of the first.
STAT(SecondaryLaserDamageMultiplierModifier, Float, ISecondaryLaserDamageMultiplierVariableOwner, SecondaryLaserDamageMultiplier, None)
ATTRIBUTE(SecondaryLaserDamageMultiplier)
// How thick further rays are beside the first.
STAT(SecondaryLaserSizeMultiplierModifier, Float, ISecondaryLaserSizeMultiplierVariableOwner, SecondaryLaserSizeMultiplier, None)
ATTRIBUTE(SecondaryLaserSizeMultiplier)
// How much stronger each further hit on the same enemy is.
STAT(SingleTargetConsecutiveHitBonusModifier, Float, ISingleTargetConsecutiveHitBonusVariableOwner, SingleTargetConsecutiveHitBonus, None)
// The most that further hits on the same enemy can gain.
STAT(SingleTargetConsecutiveHitMaxBonusModifier, Float, ISingleTargetConsecutiveHitMaxBonusVariableOwner, SingleTargetConsecutiveHitMaxBonus, None)
// For how long an area stays on the ground.
STAT(AreaEffectDurationModifier, Float, IAreaEffectDurationVariableOwner, AreaEffectDuration, None)
ATTRIBUTE(AreaEffectDuration)
// How large an area on the ground is.
STAT(AreaEffectSizeMultiplierModifier, Float, IAreaEffectSizeMultiplierVariableOwner, AreaEffectSizeMultiplier, None)
// How wide a rectangular area is.
STAT(AreaEffectBoxWidthModifier, Float, IAreaEffectBoxWidthVariableOwner, AreaEffectBoxWidth, None)
ATTRIBUTE(AreaEffectBoxWidth)
// How deep a rectangular area is.
STAT(AreaEffectBoxDepthModifier, Float, IAreaEffectBoxDepthVariableOwner, AreaEffectBoxDepth, None)
ATTRIBUTE(AreaEffectBoxDepth)
// How fast an area grows.
STAT(AreaEffectGrowthSpeedModifier, Float, IAreaEffectGrowthSpeedVariableOwner, AreaEffectGrowthSpeed, None)
// How large an area grows.
STAT(AreaEffectMaxGrowthModifier, Float, IAreaEffectMaxGrowthVariableOwner, AreaEffectMaxGrowth, None)
// The chance that an area does something to whoever is in it.
STAT(AreaEffectChanceToApplyModifier, Float, IAreaEffectChanceToApplyVariableOwner, AreaEffectChanceToApply, None)
ATTRIBUTE(AreaEffectChanceToApply)
// How far shots fly, as a part of the arena's depth.
STAT(MaxRelativeProjectileDistanceModifier, Float, IMaxRelativeProjectileDistanceVariableOwner, MaxRelativeProjectileDistance,
     MaxRelativeProjectileDistance)
ATTRIBUTE(MaxRelativeProjectileDistance)
// For how many seconds shots fly.
STAT(MaxProjectileLifetimeModifier, Float, IMaxProjectileLifetimeVariableOwner, MaxProjectileLifetime, MaxProjectileLifetime)
ATTRIBUTE(MaxProjectileLifetime)
// For how long one attack lasts, such as a cone of fire.
STAT(AttackDurationModifier, Float, IAttackDurationVariableOwner, Duration, AttackDuration)
ATTRIBUTE(AttackDuration)

// Designers set these, and no bonus changes them.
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

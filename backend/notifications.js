// Messages from the game's makers to single players.
const asMaster = { useMasterKey: true };

export const wordsFor = async (player, ofType) => {
  const all = await new Parse.Query('Notification').equalTo('player', player).ascending('createdAt').find(asMaster);
  return all.filter(one => ofType === undefined || one.get('type') === ofType).map(one => ({
    id: one.id, caseId: one.get('caseId') ?? '', message: one.get('message') ?? '', playerId: player, projectId: 'hexwatch',
    type: one.get('type') ?? '', createdAt: String(one.createdAt.getTime()),
  }));
};

export * from './advancedChanges';
export * from './changes';
export { isOnItsWay, useChosenFunctions, wantedTable } from './chosen';
export * from './guards';
export * from './layers';
export * from './layoutFeatures';
export * from './release';
export * from './restore';
export * from './systemMode';

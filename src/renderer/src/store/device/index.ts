
export * from './advancedKeys';
export * from './customLight';
export * from './following';
export * from './functionalArea';
export * from './keyboard';
export * from './keyboardSettings';
export * from './keyTravel';
export * from './layoutIndex';
export * from './light';
export * from './liveLight';
export * from './onBoard';
export * from './travelSetups';

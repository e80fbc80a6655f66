export * from './axisStream';
export * from './bytes';
export * from './chunks';
export * from './commands';
export * from './identities';
export * from './packet';
export * from './syncReport';

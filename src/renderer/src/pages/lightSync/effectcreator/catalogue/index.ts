export * from './ids';
export * from './shapeTypes';
export * from './variants';

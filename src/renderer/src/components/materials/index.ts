export * from './family';
export * from './MaterialPicture';
export * from './MaterialTile';
export * from './useDrawnMaterials';

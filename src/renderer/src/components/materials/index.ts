export * from './family';
export * from './MaterialPicture';

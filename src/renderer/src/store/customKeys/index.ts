export { createCustomKey, deleteCustomKey, updateCustomKey } from './atKeeper';
export * from './dispatcher';
export * from './list';
export * from './slots';
export type * from './types';

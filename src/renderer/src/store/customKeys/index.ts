export { createCustomKey, deleteCustomKey, updateCustomKey } from './keeperClient';
export * from './dispatcher';
export * from './list';
export * from './slots';
export type * from './types';

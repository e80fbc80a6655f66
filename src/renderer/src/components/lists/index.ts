export * from './ListFailed';
export * from './PaginationBar';
export * from './StarRow';

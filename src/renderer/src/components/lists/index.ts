export * from './PaginationBar';
export * from './StarRow';

export * from './ListFailed';
export * from './PaginationBar';
export * from './SignIn';
export * from './StarRow';

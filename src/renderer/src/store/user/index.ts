export { askToSignIn } from './askToSignIn';
export * from './user';

export { askToSignIn, useSignInQuestion } from './askToSignIn';
export * from './user';

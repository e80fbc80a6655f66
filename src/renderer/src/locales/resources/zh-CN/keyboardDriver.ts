export { keyboardDriver } from '../en-US/keyboardDriver';

export { nav } from '../en-US/nav';

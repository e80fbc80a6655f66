export { profile } from '../en-US/profile';

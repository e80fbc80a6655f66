export { update } from '../en-US/update';

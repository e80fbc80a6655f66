export { hub } from '../en-US/hub';

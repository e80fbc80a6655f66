export { lightSync } from '../en-US/lightSync';

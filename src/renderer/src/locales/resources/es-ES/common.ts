export { common } from '../en-US/common';

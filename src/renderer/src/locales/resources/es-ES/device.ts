export { device } from '../en-US/device';

export { axis } from '../en-US/axis';

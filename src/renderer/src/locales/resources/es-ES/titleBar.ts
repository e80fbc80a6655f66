export { titleBar } from '../en-US/titleBar';

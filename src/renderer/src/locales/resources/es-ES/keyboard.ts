export { keyboard } from '../en-US/keyboard';

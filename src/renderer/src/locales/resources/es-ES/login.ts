export { login } from '../en-US/login';

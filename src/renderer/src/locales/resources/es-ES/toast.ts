export { toast } from '../en-US/toast';

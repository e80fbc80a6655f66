export { settingsPage } from '../en-US/settingsPage';

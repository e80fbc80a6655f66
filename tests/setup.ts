export { prepareScenarios as default } from './browser';

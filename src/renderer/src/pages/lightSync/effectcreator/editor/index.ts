export { EffectCreatorModel } from './EffectCreatorModel';
export * from './state';
export { limitDuration } from './Timeline';

/*
 * Chinese instructions for calibrating the keys and testing their travel.
 */
import type { Resources } from '../shape';

export const axis: Resources['axis'] = {
  calibrationInstruction:
    '请将每个按键完全按到底并保持（可轻微晃动），直到键帽变绿后再松开。每个按键重复 2–3 次，请勿用力过猛。',
  travelTestInProgress: '行程测试进行中…',
};

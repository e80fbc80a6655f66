/*
 * Spanish instructions for calibrating the keys, with the order of keys that the English section
 * has.
 */
import type { Resources } from '../shape';

export const axis: Resources['axis'] = {
  calibrationInstruction:
    'Presioná cada tecla hasta el fondo y mantenela así (podés moverla apenas) hasta que se ponga verde; después soltala. Repetí 2 o 3 veces con cada tecla. Evitá hacer demasiada fuerza.',
  travelTestInProgress: 'Prueba de recorrido en curso…',
};

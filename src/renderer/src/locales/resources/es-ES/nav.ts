/*
 * Spanish names of the pages and of the ways back.
 */
import type { Resources } from '../shape';

/**
 * `backToHub` and `backToHome` read the same in Spanish but remain two keys, because other
 * languages tell them apart, as Chinese does.
 */
export const nav: Resources['nav'] = {
  lightSync: 'Estudio de luces',
  materialLibrary: 'Biblioteca',
  editor: 'Editor',
  materialPreview: 'Vista previa',
  musicReactive: 'Ritmo musical',
  deviceControl: 'Control del teclado',
  builtInLightEffect: 'Iluminación',
  keySettings: 'Mapeo de teclas',
  customKeys: 'Teclas personalizadas',
  advancedKeys: 'Teclas avanzadas',
  keyTravel: 'Accionamiento',
  axisCalibration: 'Switches y calibración',
  performance: 'Rendimiento',
  otherSettings: 'Más ajustes',
  backToHub: 'Volver al inicio',
  backToHome: 'Volver al inicio',
  gameInteraction: 'Interacción con juegos',
};

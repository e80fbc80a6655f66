/*
 * Spanish messages of the light editor and of the materials. Most of the editor's say what to do
 * first or how an action ended.
 */
import type { Resources } from '../shape';

/**
 * `{{name}}` and `{{time}}` may change places in the sentence but not their names: "Círculo" and
 * 120 give "Círculo tiene un solo fotograma clave: el cambio quedó ahí, en 120 ms". The words
 * name, objects and timeline in the import failures are names of fields and stay untranslated.
 */
export const lightSync: Resources['lightSync'] = {
  editor: {
    selectShapeFirst: 'Primero seleccioná una forma',
    selectKeyframeFirst: 'Primero seleccioná un fotograma clave',
    clipboardEmpty: 'El portapapeles está vacío. Primero copiá un fotograma clave',
    selectObjectFirst: 'Primero seleccioná un objeto',
    canvasCleared: 'Lienzo vaciado',
    addShapeFirst: 'Primero agregá una forma',
    materialUpdated: 'Material actualizado',
    materialUpdateFailed: 'No se pudo actualizar el material',
    materialSaved: 'Material guardado',
    materialSaveFailed: 'No se pudo guardar el material',
    changeMoved: '{{name}} tiene un solo fotograma clave: el cambio quedó ahí, en {{time}} ms',
    changeDropped: 'Se descartó un cambio sin fotograma clave. Deshacer lo recupera',
  },
  materials: {
    enableAudioCapture: 'Primero activá la captura de audio',
    enableAudioCaptureDesc: 'Los efectos de ritmo musical necesitan la captura de audio',
    enableAudioCaptureAction: 'Activar ahora',
    importMissingNameOrFormat: 'No se pudo importar: falta el campo name o es inválido',
    importMissingObjectsOrFormat: 'No se pudo importar: falta el campo objects o es inválido',
    importMissingTimelineOrFormat: 'No se pudo importar: falta el campo timeline o es inválido',
  },
};

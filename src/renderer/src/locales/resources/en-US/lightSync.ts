/**
 * English messages of the light editor and of the materials, with the failures of an import. The
 * keys, their order and the placeholders are the measure for the other languages. In `changeMoved`
 * two values are filled in: the name "Circle" and the time 120 end in "Circle has a single
 * keyframe: the change went there, to 120 ms".
 */
export const lightSync = {
  editor: {
    selectShapeFirst: 'Select a shape object first',
    selectKeyframeFirst: 'Select a keyframe first',
    clipboardEmpty: 'Clipboard empty. Copy a keyframe first',
    selectObjectFirst: 'Select an object first',
    canvasCleared: 'Canvas cleared',
    addShapeFirst: 'Add a shape first',
    materialUpdated: 'Material updated',
    materialUpdateFailed: 'Failed to update material',
    materialSaved: 'Material saved',
    materialSaveFailed: 'Failed to save material',
    changeMoved: '{{name}} has a single keyframe: the change went there, to {{time}} ms',
    changeDropped: 'A change without a keyframe was dropped. Undo brings it back',
  },
  materials: {
    enableAudioCapture: 'Enable audio capture first',
    enableAudioCaptureDesc: 'Music reactive effects require audio capture',
    enableAudioCaptureAction: 'Enable now',
    importMissingNameOrFormat: 'Import failed: missing or invalid name field',
    importMissingObjectsOrFormat: 'Import failed: missing or invalid objects field',
    importMissingTimelineOrFormat: 'Import failed: missing or invalid timeline field',
  },
};

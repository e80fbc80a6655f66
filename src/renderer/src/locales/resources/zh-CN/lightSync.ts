/*
 * Chinese messages of the light editor and of the materials.
 */
import type { Resources } from '../shape';

/**
 * `{{name}}` and `{{time}}` keep their English names, as the values are found by them; a time of
 * 120 is shown as （120 ms）. The field names name, objects and timeline stay in Latin letters in
 * the import failures.
 */
export const lightSync: Resources['lightSync'] = {
  editor: {
    selectShapeFirst: '请先选择一个图形',
    selectKeyframeFirst: '请先选择一个关键帧',
    clipboardEmpty: '剪贴板为空，请先复制一个关键帧',
    selectObjectFirst: '请先选择一个对象',
    canvasCleared: '画布已清空',
    addShapeFirst: '请先添加一个图形',
    materialUpdated: '素材已更新',
    materialUpdateFailed: '素材更新失败',
    materialSaved: '素材已保存',
    materialSaveFailed: '素材保存失败',
    changeMoved: '{{name}} 只有一个关键帧，更改已记入该处（{{time}} ms）',
    changeDropped: '没有关键帧的更改已丢弃，撤销可以恢复',
  },
  materials: {
    enableAudioCapture: '请先开启音频捕获',
    enableAudioCaptureDesc: '音乐律动效果需要音频捕获',
    enableAudioCaptureAction: '立即开启',
    importMissingNameOrFormat: '导入失败：name 字段缺失或无效',
    importMissingObjectsOrFormat: '导入失败：objects 字段缺失或无效',
    importMissingTimelineOrFormat: '导入失败：timeline 字段缺失或无效',
  },
};

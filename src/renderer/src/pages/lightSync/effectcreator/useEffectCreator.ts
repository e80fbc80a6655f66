import { type RefObject, useEffect, useRef, useState } from 'react';
import { STAGE_SIZE } from '@/components/stage';
import { watchDrawing } from '@/store/materials';
import { EffectCreatorModel } from './editor';

/** The page's editor and the element that shows its canvas. While the page is hidden there is none. */
export function useEffectCreator(): [EffectCreatorModel, RefObject<HTMLDivElement | null>] {
  const [editor] = useState(() => new EffectCreatorModel(STAGE_SIZE));
  const canvas = useRef<HTMLDivElement>(null);
  useEffect(() => {
    editor.initScene(canvas.current!);
    watchDrawing(editor.isUnsaved, () => {
      editor.clearCanvas();
      editor.history.clearHistory();
    });
    return editor.destroyScene;
  }, [editor]);
  return [editor, canvas];
}

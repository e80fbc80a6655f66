/*
 * Lays out the page on which an effect is drawn, with tools, canvas, timeline and properties
 * around one editor model. Creator gets that model from its hook and hands it down; the small
 * components above it subscribe to the parts of the editor's store that they show, and edits go
 * back through the editor's methods. Two effects in Creator follow who is signed in and decide
 * when the undo history, the materials and the user are forgotten.
 */
import { useEffect, useMemo, useRef } from 'react';
import { useStore } from 'zustand';
import { cn, InLanguage } from '@/components/ui';
import { useUserKey } from '@/hooks/useUserKey';
import { finishTyping } from '@/lib/finishTyping';
import { useUserStore } from '@/store/user';
import { EditorHeader } from './EditorHeader';
import { type EffectCreatorModel, needsKeyframe } from './editor';
import './effectCreator.css';
import { ObjectList } from './layers/ObjectList';
import { PropertiesPanel } from './properties/PropertiesPanel';
import { texts } from './texts';
import { TimelinePanel } from './timeline/TimelinePanel';
import { ShapeToolbar } from './toolbar/ShapeToolbar';
import { useEffectCreator } from './useEffectCreator';
import { useMaterialEditing } from './useMaterialEditing';
import { useShortcuts } from './useShortcuts';

function Layers({ editor }: { editor: EffectCreatorModel }) {
  // Two selectors, because one that returned a new object each time would count as changed on
  // every check.
  const objects = useStore(editor.store, (state) => state.objects);
  const selectedId = useStore(editor.store, (state) => state.selectedId);
  return (
    <ObjectList
      objects={objects}
      selectedId={selectedId}
      onSelect={editor.selectObject}
      onDuplicate={editor.duplicateObject}
      onDelete={editor.deleteObject}
      onReorder={editor.reorderObjects}
      hasKeyframes={editor.timeline.hasObjectKeyframes}
    />
  );
}

/** The shape's values are not React's: what was seen of it tells when to read them anew. */
const readProperties = (editor: EffectCreatorModel, ..._seen: unknown[]) => editor.getSelectedProperties();

function SelectedProperties({ editor }: { editor: EffectCreatorModel }) {
  // An id that is no longer in the map gives undefined, and the panel then gets null, as it does
  // when nothing is selected.
  const selected = useStore(
    editor.store,
    ({ objects, selectedId }) => (selectedId === null ? undefined : objects.get(selectedId)),
  );
  // A new value here reruns the memo below even if the entry in the map is still the same object.
  const refreshes = useStore(editor.store, (state) => state.refreshes);
  const properties = useMemo(() => readProperties(editor, selected, refreshes), [editor, selected, refreshes]);
  return (
    <PropertiesPanel
      selectedObject={selected ?? null}
      properties={properties}
      onUpdateProperty={editor.updateSelectedProperty}
      onResetProperties={editor.resetSelectedProperties}
    />
  );
}

/** Stands out when it matters: whoever plays on then loses what he has changed. */
function Hint({ editor }: { editor: EffectCreatorModel }) {
  const isDue = useStore(editor.store, needsKeyframe);
  return <p className={cn('ui-help', isDue && 'is-due')}>{texts.hintLabel}{texts.hint}</p>;
}

function Creator({ forgetUser }: { forgetUser: () => void }) {
  const [editor, canvas] = useEffectCreator();
  const editing = useMaterialEditing(editor);
  // While a material is being edited, a canvas without shapes does not count as empty, so deleting
  // the last shape then does not set off the forgetting below.
  const isEmpty = useStore(editor.store, ({ objects }) => objects.size === 0) && !editing.isEditing;
  const userId = useUserStore((user) => user.userInfo.id);
  const isSignedOut = !userId;
  const lastUser = useRef('');
  useEffect(() => {
    // What was drawn while nobody was signed in stays, and no step leads back to another user's drawings.
    if (userId && lastUser.current && userId !== lastUser.current) editor.history.clearHistory();
    // Signing out leaves the old id in place. Users 7, nobody, 9 clear the history when 9 arrives;
    // 7, nobody, 7 keep it. This has to follow the comparison, which needs the previous id.
    lastUser.current = userId || lastUser.current;
  }, [editor, userId]);
  // Runs on mount too, if nothing is drawn and nobody is signed in.
  useEffect(() => {
    // Whoever draws now is asked to sign in when saving, and may be somebody else.
    if (!isEmpty || !isSignedOut) return;
    editor.drawing.forgetMaterials();
    forgetUser();
  }, [editor, isEmpty, isSignedOut, forgetUser]);
  useShortcuts(editor);
  return (
    <InLanguage lang="zh-CN">
      <div className="effect-creator">
        <EditorHeader editor={editor} editing={editing} />
        <aside className="tools">
          <ShapeToolbar onAddShape={editor.addShape} />
          <h2>{texts.layers.title}</h2>
          <Layers editor={editor} />
        </aside>
        <section className="centre">
          <div
            ref={canvas}
            className="canvas"
            role="img"
            aria-label={texts.canvas}
            onPointerDownCapture={() => {
              // The capture phase puts both calls ahead of the pointer handlers of whatever lies
              // inside this element.
              finishTyping();
              editor.holdStep();
            }}
          />
          <Hint editor={editor} />
        </section>
        <TimelinePanel editor={editor} />
        <aside className="properties" onPointerDownCapture={editor.holdStep}>
          <SelectedProperties editor={editor} />
        </aside>
      </div>
    </InLanguage>
  );
}

/** Shapes, pictures and keyframes become light that plays on keyboards. */
export default function EffectCreator() {
  // A new key makes React drop Creator and mount another, so its state and refs, lastUser among
  // them, start afresh.
  const [key, forgetUser] = useUserKey();
  return <Creator key={key} forgetUser={forgetUser} />;
}

/*
 * The bar above the tracks: playback, the time fields and the keyframe buttons. It holds no state
 * of its own. What it shows is selected from the editor's store, and a click goes to the timeline
 * model or to the keyframe commands, whose changes come back through the same store.
 */
import { Clipboard, Copy, Pause, Play, Plus, Repeat, Square, Trash2 } from 'lucide-react';
import { useStore } from 'zustand';
import { Button, IconButton, Tooltip } from '@/components/ui';
import { type EffectCreatorModel, hasSelectedKeyframe, needsKeyframe } from '../editor';
import { texts } from '../texts';
import { Crop, CurrentTime, Duration } from './TimeFields';
import type { KeyframeCommands } from './useKeyframeCommands';

const t = texts.timeline;

interface TimelineBarProps {
  /**
   * The panel makes the commands once and gives the same ones to its context menu.
   */
  editor: EffectCreatorModel;
  commands: KeyframeCommands;
}

/**
 * The methods of timeline are handed to the buttons bare, without a call around them, so they have
 * to work without being called on their object.
 */
function Playback({ editor }: { editor: EffectCreatorModel }) {
  const { store, timeline } = editor;
  const isPlaying = useStore(store, (state) => state.timeline.isPlaying);
  const isLooping = useStore(store, (state) => state.timeline.isLooping);
  // Starts the animation and then drops the selection; pausing and stopping leave the selection as
  // it is.
  const play = () => {
    timeline.playAnimation();
    // Its handles would only hide what moves. Undo finds it selected.
    editor.selectObject(null);
  };
  return (
    <>
      {isPlaying
        ? (
          <IconButton size="sm" name={t.pause} onClick={timeline.pauseAnimation}>
            <Pause size={14} />
          </IconButton>
        )
        : (
          <IconButton size="sm" name={t.play} onClick={play}>
            <Play size={14} />
          </IconButton>
        )}
      <IconButton look="ghost" size="sm" name={t.stop} onClick={timeline.stopAnimation}>
        <Square size={14} />
      </IconButton>
      <IconButton look="ghost" size="sm" name={t.loop} aria-pressed={isLooping} onClick={timeline.toggleLoop}>
        <Repeat size={14} />
      </IconButton>
    </>
  );
}

export function TimelineBar({ editor, commands }: TimelineBarProps) {
  // Turns the add button's label into that for an update, and enables copy and delete, which need
  // a selected keyframe.
  const hasKeyframe = useStore(editor.store, hasSelectedKeyframe);
  // Only changes the look of the add button. That button is not disabled: without a selected shape
  // its command warns instead.
  const isDue = useStore(editor.store, needsKeyframe);
  // Pasting needs both a copied keyframe and a shape to receive it. The paste command checks again
  // when it runs.
  const canPaste = useStore(editor.store, (state) => state.hasCopiedKeyframe && state.selectedId !== null);
  return (
    <div className="bar">
      <Playback editor={editor} />
      <i />
      {/* Field and button take turns here: the focus finds the other one. */}
      <div className="current">
        <CurrentTime editor={editor} />
      </div>
      <span>/</span>
      <Duration editor={editor} />
      <Crop editor={editor} />
      <div className="keyframes" role="group" aria-label={t.keyframes}>
        <span>{t.keyframes}</span>
        <Button look={isDue ? 'primary' : 'card'} size="sm" onClick={commands.add}>
          <Plus size={14} />
          {hasKeyframe ? t.update : t.add}
        </Button>
        <i />
        <Tooltip tip={t.copyTip}>
          <Button look="ghost" size="sm" disabled={!hasKeyframe} onClick={commands.copy}>
            <Copy size={14} />
            {t.copy}
          </Button>
        </Tooltip>
        <Tooltip tip={t.pasteTip}>
          <Button look="ghost" size="sm" disabled={!canPaste} onClick={commands.paste}>
            <Clipboard size={14} />
            {t.paste}
          </Button>
        </Tooltip>
        <i />
        <Tooltip tip={t.deleteTip}>
          <Button look="remove" size="sm" disabled={!hasKeyframe} onClick={commands.remove}>
            <Trash2 size={14} />
            {t.delete}
          </Button>
        </Tooltip>
      </div>
    </div>
  );
}

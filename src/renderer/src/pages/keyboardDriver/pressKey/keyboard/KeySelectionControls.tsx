/*
 * Draws a button that restores everything and one row for each shown layer, with a single dialog
 * that serves them all. A request goes through `restore.ask` with a layer or 'all'; once it is
 * confirmed, `choose` runs `restoreLayers`, and `restoring` tells which button or row to mark as
 * busy. Selecting a layer needs no question and goes straight to the store.
 */
import { Command, Grid2x2, RotateCcw } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { useShallow } from 'zustand/react/shallow';
import { LayerButtonGroupRow } from '@/components/keyboard';
import { useTranslateLayerLabel } from '@/components/keyboard/keyLabels';
import { Button, ConfirmDialog, useChoices } from '@/components/ui';
import { useQuestion } from '@/hooks/useQuestion';
import { useKeyboardStore } from '@/store/device';
import { type Layer, restoreLayers, selectLayer, shownLayers } from '@/store/keymap';

/**
 * Both systems share the short labels: `default` and `mac` both read 'shortDefault'. Only the icon
 * and the group name tell their rows apart.
 */
const rows = {
  default: { icon: Grid2x2, label: 'keyboard.layers.shortDefault', group: 'keyboard.layers.ariaWindowsDefaultGroup' },
  fn: { icon: Grid2x2, label: 'keyboard.layers.shortFn', group: 'keyboard.layers.ariaWindowsFnGroup' },
  mac: { icon: Command, label: 'keyboard.layers.shortDefault', group: 'keyboard.layers.ariaMacDefaultGroup' },
  macFn: { icon: Command, label: 'keyboard.layers.shortFn', group: 'keyboard.layers.ariaMacFnGroup' },
} as const;

type RestoreTarget = Layer | 'all';

/**
 * Gives the dialog its texts for the target in question. Without one they are empty, since the
 * dialog is rendered even then and the hooks above the return have to run each time.
 */
function useRestoreDialogCopy(target?: RestoreTarget) {
  const { t } = useTranslation();
  const nameOf = useTranslateLayerLabel();
  if (!target) return { title: '', about: '' };
  if (target === 'all') {
    return { title: t('keyboard.layerRestore.restoreAllTitle'), about: t('keyboard.layerRestore.restoreAllDesc') };
  }
  const layer = nameOf(target);
  return {
    title: t('keyboard.layerRestore.restoreLayerTitle', { layer }),
    about: t('keyboard.layerRestore.restoreLayerDesc', { layer }),
  };
}

/** The layers of the keyboard: choose the one to change, or give one or all their factory functions back. */
export function KeySelectionControls() {
  const { t } = useTranslation();
  // Compared item by item, so that a new array with the same layers causes no render.
  const layers = useKeyboardStore(useShallow(shownLayers));
  const currentLayer = useKeyboardStore((state) => state.currentLayer);
  const { chosen: restoring, choose } = useChoices<RestoreTarget, 'restored'>();
  const restore = useQuestion<RestoreTarget>((target) => choose([target], 'restored', () => restoreLayers(target)));
  const copy = useRestoreDialogCopy(restore.about);
  const restoreAll = t('keyboard.layerRestore.restoreDefaultButton');
  return (
    <>
      <Button title={restoreAll} busy={restoring.has('all')} onClick={() => restore.ask('all')}>
        {!restoring.has('all') && <RotateCcw />}
        {restoreAll}
      </Button>
      {layers.map((layer) => {
        const { icon, group } = rows[layer];
        const label = t(rows[layer].label);
        return (
          <LayerButtonGroupRow
            key={layer}
            icon={icon}
            label={label}
            isActive={layer === currentLayer}
            ariaGroupLabel={t(group)}
            restoreAriaLabel={t('keyboard.layers.ariaRestoreLayer', { layer: label })}
            restoring={restoring.has(layer)}
            onSelect={() => void selectLayer(layer)}
            onRequestRestore={() => restore.ask(layer)}
          />
        );
      })}
      <ConfirmDialog
        {...copy}
        {...restore.dialog}
        danger
        cancel={t('common.cancel')}
        act={t('common.confirm')}
      />
    </>
  );
}

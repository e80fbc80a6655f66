/*
 * Shows the page of a keyboard's switches, or sends the user on to the light effects when the
 * active product has no list of them. The providers are nested in the order of need:
 * AxisDndProvider reads useAxisUi and so must be inside AxisUiProvider, and the stage and the
 * strip are inside all three. A dragged switch goes from the strip through DragFrame to the drop
 * handler, which hands it to the axis UI state.
 */
import type { ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { Navigate } from 'react-router';
import { DevicePage, DragFrame, type DropTarget } from '@/components/keyboard';
import { deviceConfigManager } from '@/data/deviceConfig';
import { useActiveConfigProductId } from '@/hooks/useActiveKeyboard';
import { AxisKeyboard } from './keyboard/AxisKeyboard';
import { AxisCalibrationProvider } from './measuring/AxisCalibrationProvider';
import { AxisIcon } from './switches/AxisIcon';
import { AxisSwitchStrip } from './switches/AxisSwitchStrip';
import { AxisUiProvider, useAxisUi } from './switches/AxisUiProvider';
import { isAxisKeyDropData, isAxisTypeDragData, labelOf } from './switches/dragging';

/** A switch that is dropped on a key is for this key alone, whatever is selected. */
function AxisDndProvider({ children }: { children: ReactNode }) {
  const { applyAxisTypeToKeys } = useAxisUi();
  // A source that is no switch gives false, which React draws as nothing.
  const picture = (source: unknown) =>
    isAxisTypeDragData(source) && (
      <div className="axis-dragged">
        <AxisIcon ground={source.option.color} className="size-6" />
        {labelOf(source.option)}
      </div>
    );
  // Source and target come from the drag layer unchecked, so both guards must hold. A switch
  // dropped on the key with index 12 calls applyAxisTypeToKeys with [12].
  const drop = (source: unknown, { data }: DropTarget) => {
    if (isAxisTypeDragData(source) && isAxisKeyDropData(data)) applyAxisTypeToKeys(source.valueStr, [data.index]);
  };
  return <DragFrame picture={picture} onDrop={drop}>{children}</DragFrame>;
}

/** Which switches the keyboard has, and what they feel. */
export default function AxisPage() {
  const { t } = useTranslation();
  // With a product id of 0 the check below is passed over: the page stays, but without the strip.
  const productId = useActiveConfigProductId();
  // Behind a receiver nobody knows the keyboard before it was read.
  if (productId && !deviceConfigManager.hasAxisTypeList(productId)) {
    // The entry in the history is replaced, or going back would lead here and be sent on again.
    return <Navigate to="/keyboard-driver/light-effect" replace />;
  }
  return (
    <AxisCalibrationProvider>
      <AxisUiProvider>
        <AxisDndProvider>
          <DevicePage label={t('keyboardDriver.axis.selection.ariaLabel')} stage={<AxisKeyboard />}>
            {productId > 0 && <AxisSwitchStrip />}
          </DevicePage>
        </AxisDndProvider>
      </AxisUiProvider>
    </AxisCalibrationProvider>
  );
}

/*
 * Grades the voltage number in the keyboard store and shows it as a small button with a tooltip.
 * The number becomes a level, and that level alone selects the tooltip text, the spoken label and
 * the CSS class.
 */
import { Zap } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { cn, Tooltip } from '@/components/ui';
import { deviceConfigManager } from '@/data/deviceConfig';
import { useActiveProductId } from '@/hooks/useActiveKeyboard';
import type { TextKey } from '@/locales';
import { useActiveDeviceStore } from '@/store/activeDevice';
import { useKeyboardStore } from '@/store/device';
import './devices.css';

/**
 * Numbers without an entry here, 0 among them, fall through to 'unknown' in the lookup below: 2
 * gives 'caution', 0 or 7 gives 'unknown'.
 */
const LEVELS = { 1: 'optimal', 2: 'caution', 3: 'critical' } as const;
type VoltageLevel = (typeof LEVELS)[keyof typeof LEVELS] | 'unknown';

const ARIA_STATUS_KEY: Record<VoltageLevel, TextKey> = {
  optimal: 'device.voltage.ariaOptimal',
  caution: 'device.voltage.ariaCaution',
  critical: 'device.voltage.ariaCritical',
  unknown: 'device.voltage.ariaUnknown',
};

const TIP_KEY: Record<VoltageLevel, TextKey> = {
  optimal: 'device.voltage.tipOptimal',
  caution: 'device.voltage.tipCaution',
  critical: 'device.voltage.tipCritical',
  unknown: 'device.voltage.tipUnknown',
};

/** `value` is what the keyboard reports; 0 until it has. */
export const getKeyboardVoltageLevel = (value: number): VoltageLevel =>
  LEVELS[value as keyof typeof LEVELS] ?? 'unknown';

export function KeyboardVoltageIndicator({ docked = false }: { docked?: boolean }) {
  const { t } = useTranslation();
  const isConnected = useActiveDeviceStore((state) => state.connectedDeviceId !== null);
  const productId = useActiveProductId();
  const level = useKeyboardStore((state) => getKeyboardVoltageLevel(state.keyboardVoltage));
  // This return has to stay below the hooks, because React needs the same hooks in the same order
  // on each render, whether or not a keyboard is connected.
  if (!isConnected || !deviceConfigManager.hasFeature(productId, 'supportKeyboardVoltageIndicator')) return null;
  return (
    <Tooltip tip={t(TIP_KEY[level])} delay={200} gap={8}>
      <button
        type="button"
        aria-label={t(ARIA_STATUS_KEY[level])}
        className={cn('device-voltage', level, docked && 'docked')}
      >
        <Zap size={docked ? 13 : 15} />
      </button>
    </Tooltip>
  );
}

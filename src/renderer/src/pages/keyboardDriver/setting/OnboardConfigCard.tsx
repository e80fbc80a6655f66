/*
 * Chooses how profiles are offered and, for keyboards with onboard profiles, lists them and
 * switches between them. OnboardConfigCard decides by product: such a keyboard gets the inner
 * card, another one gets ProfileCard, or a skeleton until there is something to show. In the inner
 * card the stored index marks the profile in use, while a pending choice marks the row that is
 * being switched to.
 */
import { type ReactNode } from 'react';
import { useTranslation } from 'react-i18next';
import { SettingCard, SettingCardSkeleton } from '@/components/sections';
import { useChoice } from '@/components/ui';
import { defaultOnboardConfigList, deviceConfigManager } from '@/data/deviceConfig';
import { useDeviceInfoStore } from '@/store/activeDevice';
import { switchOnboardProfile, useKeyboardDriverSyncStore, useOnBoardStore } from '@/store/device';
import { tell } from '@/store/edits';
import { isOnboardSupported, useProfileStore } from '@/store/profiles';
import { ProfileCard } from './ProfileCard';
import { Switching } from './Switching';
import './profiles.css';

interface CardProps {
  titleId: string;
}

/** The profiles in the keyboard's own memory, or those that the program keeps for it. */
export function OnboardConfigCard({ titleId }: CardProps) {
  const productId = useDeviceInfoStore((state) => state.deviceInfoData._productId);
  // Either sign is enough to replace the skeleton: the profile store has a scope, or the
  // keyboard's settings are shown. ProfileCard copes with a missing scope by disabling its button
  // for new profiles.
  const isOpen = useProfileStore((state) => state.scopeKey !== null);
  const isRead = useKeyboardDriverSyncStore((state) => state.isShown);
  if (isOnboardSupported(productId)) return <OnboardConfigCardInner titleId={titleId} />;
  return isOpen || isRead ? <ProfileCard titleId={titleId} /> : <SettingCardSkeleton />;
}

/**
 * A component of its own, so that its hooks run only for products with onboard profiles; hooks may
 * not follow the early return above.
 */
function OnboardConfigCardInner({ titleId }: CardProps) {
  const { t } = useTranslation();
  const productId = useDeviceInfoStore((state) => state.deviceInfoData._productId);
  const onboardIndex = useOnBoardStore((state) => state.onboardIndex);
  // A product without a configuration, or without a list in it, gets the default entries.
  const entries = deviceConfigManager.getConfig(productId)?.behavior.onboardConfigList ?? defaultOnboardConfigList;
  // `target` is null while no switch is pending. `choose` is called only with the id of an entry,
  // which is why `id!` holds. The tests compare with null because an id of 0 would be a valid
  // profile, shown as number 1.
  const { shown: target, choose } = useChoice<number | null>(null, (id) => tell(switchOnboardProfile(id!), {
    log: '[Setting] 切换板载配置失败:',
    failure: 'toast.switchOnboardProfileFailed',
  }));
  // `aria-disabled` does not stop clicks, so `onClick` repeats its condition: pressing the profile
  // in use, or any row during a switch, does nothing.
  return (
    <SettingCard titleId={titleId} title={t('keyboardDriver.setting.onboard.title')} className="is-tall">
      <div className="profile-list">
        {entries.map(({ id, key }) => (
          <div key={id} className="profile-row">
            <button
              type="button"
              aria-pressed={id === onboardIndex}
              aria-busy={id === target}
              // None is `disabled`: it would lose the focus, and nobody who listens would hear which one is in use.
              aria-disabled={id === onboardIndex || target !== null}
              onClick={() => id === onboardIndex || target !== null || choose(id)}
            >
              <span className="name">{t('keyboardDriver.setting.profile.name', { number: id + 1 })}</span>
              {id === target
                ? <Switching />
                : (
                  <span className="hint">
                    {t('keyboardDriver.setting.onboard.longPressPrefix')}
                    <Keycap>Fn</Keycap>
                    {t('keyboardDriver.setting.onboard.longPressSuffix')}
                    <Keycap>{key}</Keycap>
                  </span>
                )}
            </button>
          </div>
        ))}
      </div>
    </SettingCard>
  );
}

const Keycap = ({ children }: { children: ReactNode }) => <kbd>{children}</kbd>;

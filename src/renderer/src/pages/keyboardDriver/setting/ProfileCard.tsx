/*
 * Lists the stored profiles and lets the user create, switch, rename, duplicate and delete them.
 * Clicks and menu items mostly open a dialog about one profile; its confirmation calls the
 * matching function of profileActs. The list itself comes from the profile store, so the card
 * redraws when that changes. While a profile is being applied or a switch is pending, the menus,
 * the button for new profiles and the other rows are disabled.
 */
import { EllipsisVertical, Plus } from 'lucide-react';
import { useTranslation } from 'react-i18next';
import { SettingCard } from '@/components/sections';
import { Badge, Button, ConfirmDialog, IconButton, Menu, MenuItem, MenuLine, useChoice } from '@/components/ui';
import { useOpening } from '@/hooks/useOpening';
import { type DeviceProfileRecord, isHeld, PROFILE_MAX_COUNT, useProfileStore } from '@/store/profiles';
import { createProfile, deleteProfile, duplicateProfile, switchProfile } from './profileActs';
import { RenameDialog } from './RenameDialog';
import { Switching } from './Switching';
import './profiles.css';

const texts = 'keyboardDriver.setting.profile';

type Profile = Pick<DeviceProfileRecord, 'id' | 'name'>;

/** Named copies of all settings, one of them in use. */
export function ProfileCard({ titleId }: { titleId: string }) {
  const { t } = useTranslation();
  const { scopeKey, profiles, activeProfileId, isApplying: isWriting } = useProfileStore();
  // Each `useOpening` holds whether its dialog is open and which profile it is `about`. The
  // dialogs open only through `show(profile)`, so `about!` holds when they are confirmed; their
  // titles are built before that too, hence the `?.` there.
  const switching = useOpening<Profile>();
  // `target` is the profile being switched to, or null. It marks the row with the spinner even
  // before the store has a new active id.
  const { shown: target, choose } = useChoice<Profile | null>(null, (profile) => switchProfile(profile!));
  // A switch waits for the changes before it.
  const isApplying = isWriting || target !== null;
  // RenameDialog copies the name into its own state when it mounts, so it gets the `key` of this
  // opening to decide when it starts afresh.
  const renaming = useOpening<Profile>();
  const deletion = useOpening<Profile>();
  // At the limit, both creating and duplicating are blocked, as each adds a profile.
  const isFull = profiles.length >= PROFILE_MAX_COUNT;
  /** After a reset, the deletion of another one, or on another computer, the keyboard may not hold it. */
  const offerAgain = async (profile: DeviceProfileRecord) => {
    // Registered during the click, after the pointerdown that belongs to it, so that press does
    // not count against itself. `once` removes the listener at the next press.
    let isMeant = true;
    // Whoever presses something else meanwhile wants that.
    addEventListener('pointerdown', () => (isMeant = false), { once: true });
    // A failed check counts as not held, so the offer is made rather than dropped. The order
    // matters: `isMeant` is looked at only after the wait, when a press in between has already
    // cleared it.
    if (!(await isHeld(profile).catch(() => false)) && isMeant) switching.show(profile);
  };
  // Deleting is disabled with fewer than two profiles, so the menu cannot remove the last one.
  // Duplicating is disabled at the limit, while renaming depends on neither.
  const menu = (profile: Profile) => (
    <Menu
      align="end"
      trigger={
        <IconButton look="ghost" name={t(`${texts}.menuOf`, { name: profile.name })} tip={false} disabled={isApplying}>
          <EllipsisVertical />
        </IconButton>
      }
    >
      <MenuItem onSelect={() => renaming.show(profile)}>{t(`${texts}.menuRename`)}</MenuItem>
      <MenuItem disabled={isFull} onSelect={() => void duplicateProfile(profile.id)}>
        {t(`${texts}.menuDuplicate`)}
      </MenuItem>
      <MenuLine />
      <MenuItem destructive disabled={profiles.length < 2} onSelect={() => deletion.show(profile)}>
        {t(`${texts}.menuDelete`)}
      </MenuItem>
    </Menu>
  );
  // Without a scope there is nothing to add a profile to, so the button waits for `scopeKey` as
  // well as for free room.
  return (
    <SettingCard
      titleId={titleId}
      title={t(`${texts}.title`)}
      className="is-tall"
      action={
        <Button
          size="sm"
          className="create-profile"
          disabled={!scopeKey || isFull || isApplying}
          onClick={() => void createProfile()}
        >
          <Plus />
          {t(`${texts}.newButton`)}
          <span>{profiles.length}/{PROFILE_MAX_COUNT}</span>
        </Button>
      }
    >
      {profiles.length === 0 && <p className="no-profiles ui-help">{t(`${texts}.empty`)}</p>}
      <div className="profile-list">
        {profiles.map((profile) => {
          // The active row does not switch; it only checks whether the keyboard still holds the
          // profile. Another row asks first. The row being switched to stays enabled to keep the
          // focus, so `onClick` itself ignores presses while applying.
          const isActive = profile.id === activeProfileId;
          return (
            <div key={profile.id} className="profile-row">
              <button
                type="button"
                aria-pressed={isActive}
                aria-busy={profile.id === target?.id}
                // The focus comes back to it from the dialog.
                disabled={isApplying && profile.id !== target?.id}
                onClick={() => isApplying || (isActive ? void offerAgain(profile) : switching.show(profile))}
              >
                <span className="name">{profile.name}</span>
                {profile.id === target?.id
                  ? <Switching />
                  : isActive && <Badge>{t(`${texts}.inUse`)}</Badge>}
              </button>
              {menu(profile)}
            </div>
          );
        })}
      </div>
      <ConfirmDialog
        dismissible
        open={switching.open}
        onOpenChange={switching.close}
        title={t(`${texts}.switchDialog.title`, { name: switching.about?.name })}
        about={t(`${texts}.switchDialog.description`)}
        cancel={t(`${texts}.switchDialog.cancel`)}
        act={t(`${texts}.switchDialog.apply`)}
        onAct={() => choose(switching.about!)}
      />
      <ConfirmDialog
        danger
        dismissible
        open={deletion.open}
        onOpenChange={deletion.close}
        title={t(`${texts}.deleteDialog.title`, { name: deletion.about?.name })}
        about={t(`${texts}.deleteDialog.description`)}
        cancel={t(`${texts}.deleteDialog.cancel`)}
        act={t(`${texts}.deleteDialog.confirm`)}
        onAct={() => deleteProfile(deletion.about!).then(() => true)}
      />
      {renaming.about && (
        <RenameDialog key={renaming.key} profile={renaming.about} open={renaming.open} onClose={renaming.close} />
      )}
    </SettingCard>
  );
}

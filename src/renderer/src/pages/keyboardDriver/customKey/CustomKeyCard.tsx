import { AppWindow, Folder, Link, Pencil, Trash2 } from 'lucide-react';
import { type CSSProperties, type KeyboardEvent, memo, type SyntheticEvent, useState } from 'react';
import { useTranslation } from 'react-i18next';
import { IconButton, Tooltip, useTips } from '@/components/ui';
import type { CustomKeyItem } from '@/store/customKeys';
import { Cover } from './Cover';

/** A narrower picture is taken for an icon, unless it is known what it is. */
const ICON_MODE_WIDTH_THRESHOLD = 320;
/** The cards after this one enter together with it: they have its place, so that a new card before them draws none anew. */
export const LAST_DELAYED = 11;

interface CustomKeyCardProps {
  item: CustomKeyItem;
  /** Its place in the grid, up to `LAST_DELAYED`. */
  index?: number;
  /** It is being deleted: its keys get their factory functions back first. */
  leaving?: boolean;
  onEdit: (item: CustomKeyItem) => void;
  onDelete: (item: CustomKeyItem) => void;
}

function useCoverMode({ coverMode }: CustomKeyItem) {
  const [isSmall, setSmall] = useState(false);
  const measure = ({ currentTarget: { naturalWidth } }: SyntheticEvent<HTMLImageElement>) =>
    setSmall((was) => was || (naturalWidth > 0 && naturalWidth < ICON_MODE_WIDTH_THRESHOLD));
  return { mode: coverMode ?? (isSmall ? 'icon' : 'cover'), onLoad: coverMode ? undefined : measure } as const;
}

type CardActsProps = Pick<CustomKeyCardProps, 'item' | 'onDelete'> & { edit: () => void };

function CardActs({ item, edit, onDelete }: CardActsProps) {
  const { t } = useTranslation();
  const tips = useTips();
  const { name, target } = item;
  const isUrl = item.type === 'url';
  const whole = <span className="custom-key-target">{target}</span>;
  return (
    <div className="acts" onDoubleClick={(event) => event.stopPropagation()}>
      <IconButton
        size="sm"
        look="ghost"
        name={t(`keyboardDriver.customKey.card.${isUrl ? 'viewUrl' : 'viewAppPath'}`)}
        tip={whole}
        // A press hides every tip, and this is all that the button has.
        onClick={({ currentTarget }) => tips.show(currentTarget, whole, { delay: 0 })}
      >
        {isUrl ? <Link size={14} /> : <Folder size={14} />}
      </IconButton>
      <IconButton
        size="sm"
        look="ghost"
        name={t('keyboardDriver.customKey.card.editAriaLabel', { name })}
        onClick={edit}
      >
        <Pencil size={14} />
      </IconButton>
      <IconButton
        size="sm"
        look="remove"
        name={t('keyboardDriver.customKey.card.deleteAriaLabel', { name })}
        onClick={() => onDelete(item)}
      >
        <Trash2 size={14} />
      </IconButton>
    </div>
  );
}

function CustomKeyCardBase({ item, index = 0, leaving, onEdit, onDelete }: CustomKeyCardProps) {
  const { t } = useTranslation();
  const cover = useCoverMode(item);
  // Most cards of a long list are never touched.
  const [isTouched, setTouched] = useState(false);
  const touch = () => setTouched(true);
  const { name } = item;
  const isUrl = item.type === 'url';
  const edit = () => onEdit(item);
  const press = (event: KeyboardEvent) => {
    if (event.target !== event.currentTarget || (event.key !== 'Enter' && event.key !== ' ')) return;
    event.preventDefault();
    edit();
  };
  return (
    <div
      className="custom-key"
      role="group"
      tabIndex={0}
      aria-label={name}
      aria-busy={leaving}
      data-on-its-way={leaving ? '' : undefined}
      onDoubleClick={edit}
      onKeyDown={press}
      onPointerEnter={touch}
      onFocus={touch}
      style={{ '--at': index } as CSSProperties}
    >
      <div className="face">
        <Cover name={name} image={item.coverImage} {...cover} />
        <Tooltip tip={t(`keyboardDriver.customKey.card.${isUrl ? 'urlBadge' : 'appBadge'}`)}>
          <span className="kind">{isUrl ? <Link size={12} /> : <AppWindow size={12} />}</span>
        </Tooltip>
        {isTouched && <CardActs item={item} edit={edit} onDelete={onDelete} />}
      </div>
      <Tooltip tip={name} side="bottom">
        <span className="name">{name}</span>
      </Tooltip>
    </div>
  );
}

export const CustomKeyCard = memo(CustomKeyCardBase);

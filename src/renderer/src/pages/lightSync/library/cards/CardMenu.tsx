/*
 * Shows the button of a card's menu and, once it was clicked, the menu itself. The entries follow
 * from the acts the card was given, and a built-in item loses those that would change or remove
 * it. Each entry calls its act with the item, so the menu knows nothing of what the act does.
 */
import { Copy, Download, EllipsisVertical, type LucideIcon, Pencil, Play, Share2, Trash2 } from 'lucide-react';
import { useState } from 'react';
import type { LibraryItem } from '@/components/materials';
import { Button, Menu, MenuItem, MenuLine } from '@/components/ui';
import { texts } from '../texts';
import type { CardActs } from './MaterialCard';

interface CardMenuProps extends CardActs {
  item: LibraryItem;
  isPreset?: boolean;
  isCopying?: boolean;
}

const t = texts.card;

/** A long list would carry hundreds of menus, so each is made when it is first wanted. */
export function CardMenu(props: CardMenuProps) {
  // Null means never opened: there is a plain button, and its first click mounts the menu already
  // open. Closing sets false, not null, so the menu stays mounted from then on.
  const [isOpen, setOpen] = useState<boolean | null>(null);
  const button = (
    <Button look="ghost" size="sm" busy={props.isCopying} className="icon" aria-label={t.menu} aria-haspopup="menu">
      {!props.isCopying && <EllipsisVertical size={14} />}
    </Button>
  );
  if (isOpen === null) return <span className="menu" onClick={() => setOpen(true)}>{button}</span>;
  return (
    <span className="menu">
      <Menu open={isOpen} onOpenChange={setOpen} align="end" trigger={button}>
        <Entries {...props} />
      </Menu>
    </span>
  );
}

function Entries(
  { item, isPreset, onClick, onUpload, onEdit, onCopy, onAttribute, onExport, onDelete }: CardMenuProps,
) {
  // Without an act this gives undefined, which React renders as nothing, so callers need no check
  // of their own.
  const entry = (act: CardActs['onSelect'], Icon: LucideIcon, text: string) =>
    act && (
      <MenuItem onSelect={() => act(item)}>
        <Icon />
        {text}
      </MenuItem>
    );
  return (
    <>
      {entry(onClick, Play, t.preview)}
      {entry(onUpload, Share2, t.upload)}
      {!isPreset && entry(onEdit, Pencil, t.edit)}
      {entry(onCopy, Copy, t.copy)}
      {!isPreset && entry(onAttribute, Pencil, t.attribute)}
      {entry(onExport, Download, t.export)}
      {!isPreset && onDelete && (
        <>
          <MenuLine />
          <MenuItem destructive onSelect={() => onDelete(item)}>
            <Trash2 />
            {t.remove}
          </MenuItem>
        </>
      )}
    </>
  );
}

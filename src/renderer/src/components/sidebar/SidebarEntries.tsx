/*
 * Renders the entries of the sidebar in three forms: a single link, a section that opens beneath
 * its heading, and an icon with a menu for the folded state. They share the marked path, which
 * isActivePath compares with each entry, so a page below an entry lights it as well. A link calls
 * onOpen before the router moves; sections hand both props on to their links.
 */
import { ChevronDown } from 'lucide-react';
import { type ComponentProps, type MouseEvent, useId, useState } from 'react';
import { Link, useNavigate } from 'react-router';
import { Menu, MenuItem as MenuAction, MenuLabel, MenuLine, Tooltip } from '@/components/ui';
import type { ShownGroup, ShownItem } from './menu';
import { isActivePath } from './scope';

interface EntryProps {
  /** The page that is shown or about to be. */
  path: string;
  /**
   * Called on the press itself, before the navigation.
   */
  onOpen(path: string): void;
}

interface SidebarLinkProps extends EntryProps {
  item: ShownItem;
  /**
   * Leaves only the icon; the title moves to the tooltip and the accessible name.
   */
  folded?: boolean;
}

/** A press that would open another window. */
const leaves = ({ button, ctrlKey, metaKey, shiftKey, altKey }: MouseEvent) =>
  button === 1 || ctrlKey || metaKey || shiftKey || altKey;

export function SidebarLink({ item: { icon: Icon, title, path: to }, path, onOpen, folded }: SidebarLinkProps) {
  const navigate = useNavigate();
  /** The program has one window: the page opens here, whatever keys are held. */
  const open = (click: MouseEvent) => {
    // The right button, 2, also arrives through onAuxClick and opens nothing; 0 and 1 go on.
    if (click.button > 1) return;
    onOpen(to);
    // For a plain click Link navigates itself, and doing it here too would add a second step.
    if (!leaves(click)) return;
    // Keeps the browser from opening a tab or window and Link from acting, so the call below is
    // the one navigation.
    click.preventDefault();
    void navigate(to);
  };
  return (
    <Tooltip tip={folded && title} side="right">
      <Link
        to={to}
        className="sidebar-row"
        draggable={false}
        aria-label={folded ? title : undefined}
        aria-current={isActivePath(path, to) ? 'page' : undefined}
        onClick={open}
        onAuxClick={open}
      >
        <Icon />
        {!folded && <span>{title}</span>}
      </Link>
    </Tooltip>
  );
}

interface GroupProps extends EntryProps {
  group: ShownGroup;
}

/**
 * True as well for a page that lies below one of the entries.
 */
const isActiveGroup = (group: ShownGroup, path: string) => group.items.some((item) => isActivePath(path, item.path));

/** Its entries lie under its name. */
export function SidebarSection({ group, ...entry }: GroupProps) {
  // Read only on mounting: the section with the current page starts open, and later navigation
  // neither opens nor closes it.
  const [open, setOpen] = useState(() => isActiveGroup(group, entry.path));
  // Ties the button to its section for screen readers. The section stays in the document while
  // hidden, so the id always finds it.
  const id = useId();
  const { icon: Icon, title, items } = group;
  return (
    <>
      <button
        type="button"
        className="sidebar-row is-group"
        aria-expanded={open}
        aria-controls={id}
        onClick={() => setOpen(!open)}
      >
        <Icon />
        <span>{title}</span>
        <ChevronDown size={14} />
      </button>
      <div id={id} className="sidebar-section" hidden={!open}>
        {items.map((item) => <SidebarLink key={item.path} item={item} {...entry} />)}
      </div>
    </>
  );
}

/** Passes on what a menu gives to its button. */
const FoldedButton = ({ title, ...button }: ComponentProps<'button'>) => (
  <Tooltip tip={title} side="right">
    <button type="button" className="sidebar-row" aria-label={title} {...button} />
  </Tooltip>
);

/** One icon; its entries open beside it. */
export function FoldedGroup({ group, path }: GroupProps) {
  const navigate = useNavigate();
  const { icon: Icon, title, items } = group;
  // The value is 'true' and not 'page', since the icon stands for a group that holds the page, not
  // for the page itself.
  const trigger = (
    <FoldedButton title={title} aria-current={isActiveGroup(group, path) ? 'true' : undefined}>
      <Icon />
    </FoldedButton>
  );
  return (
    <Menu side="right" gap={8} trigger={trigger}>
      <MenuLabel>{title}</MenuLabel>
      <MenuLine />
      {items.map(({ icon: ItemIcon, title: name, path: to }) => (
        <MenuAction key={to} onSelect={() => void navigate(to)}>
          <ItemIcon />
          {name}
        </MenuAction>
      ))}
    </Menu>
  );
}

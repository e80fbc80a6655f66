/*
 * Shows kit controls whose acts stay unfinished until a test ends them through the window. A
 * control calls the handler made by act, which logs the call in window.acts and queues an open
 * promise; window.finish and window.fail settle the oldest one. The values given to Light, Power
 * and Depth are constants, so a control that lets go of a choice falls back to them.
 */
import { useState } from 'react';
import { toast } from 'sonner';
import '@/components/shell/titleBar.css';
import {
  Button,
  ConfirmDialog,
  Menu,
  MenuItem,
  NumberField,
  Popover,
  SearchField,
  Sheet,
  Slider,
  Switch,
  useChoices,
} from '@/components/ui';

declare global {
  interface Window {
    /** What the controls asked for, in order. */
    acts: string[];
    /** Ends the oldest act that still works. */
    finish: (result?: unknown) => void;
    /**
     * Rejects the oldest open act, as a device that fails would.
     */
    fail: () => void;
  }
}

/**
 * Open acts, oldest first. An act is pushed when it starts and shifted out when it is settled, so
 * it can be settled once.
 */
const working: { done: (result: unknown) => void; fail: (reason: unknown) => void }[] = [];
window.acts = [];
// With an empty queue shift gives undefined and the call does nothing.
window.finish = (result) => working.shift()?.done(result);
window.fail = () => working.shift()?.fail(new Error('The keyboard did not answer'));

/**
 * act('light') makes a handler; calling that with 70 logs "light 70". False is logged too, as
 * "power false"; undefined leaves the bare name.
 */
const act = (name: string) => (value?: unknown) => {
  window.acts.push(value === undefined ? name : `${name} ${value}`);
  return new Promise<unknown>((done, fail) => working.push({ done, fail }));
};

/** Things that are no controls, such as key caps: one choice is for all that are given. */
function Caps() {
  const { chosen, choose, markOf } = useChoices<string, string>();
  // One act covers the given keys: Both logs "AS" once and is settled once.
  const put = (keys: string[], legend: string) => choose(keys, legend, act(keys.join('')));
  return (
    <div className="flex gap-2">
      {['A', 'S', 'D'].map((key) => (
        <Button key={key} aria-label={`Key ${key}`} onClick={() => put([key], 'X')} {...markOf(key)}>
          {chosen.get(key)?.value ?? key}
        </Button>
      ))}
      <Button onClick={() => put(['A', 'S'], 'Y')}>Both</Button>
    </div>
  );
}

/** Controls whose acts end when a test says so. */
export function Trial() {
  const [open, setOpen] = useState<string | null>(null);
  const [search, setSearch] = useState('');
  // One string says what is open, so the dialog and the drawer cannot be open together.
  const frame = (name: string) => ({
    open: open === name,
    onOpenChange: (next: boolean) => setOpen(next ? name : null),
  });
  return (
    <main className="grid w-80 gap-4 p-10">
      <header className="title-bar">
        <Button onClick={() => window.acts.push('minimise')}>Minimise</Button>
      </header>
      <Slider name="Light" value={20} min={0} max={100} onValueCommit={act('light')} />
      <Switch name="Power" checked={false} onCheckedChange={act('power')} />
      <NumberField name="Depth" value={1.5} min={0.1} max={4} step={0.01} onValueCommit={act('depth')} />
      <Caps />
      <div data-testid="tile" onClick={() => window.acts.push('tile')} onPointerDown={() => window.acts.push('drag')}>
        <Menu trigger={<Button>Menu</Button>}>
          <MenuItem onSelect={() => window.acts.push('edit')}>Edit</MenuItem>
        </Menu>
      </div>
      {['Shapes', 'Colours'].map((name) => (
        <Popover key={name} name={name} trigger={<Button>{name}</Button>}>
          <Button>Choose</Button>
        </Popover>
      ))}
      <Button
        onClick={() => {
          for (const text of ['Saved', 'Cleared']) toast.info(text);
          toast.error('Please sign in', { action: { label: 'Sign in', onClick: () => {} } });
        }}
      >
        Messages
      </Button>
      <Button onClick={() => setOpen('confirm')}>Delete…</Button>
      <Button onClick={() => setOpen('sheet')}>Drawer…</Button>
      <ConfirmDialog
        {...frame('confirm')}
        title="Delete it?"
        about="It is gone then."
        cancel="Cancel"
        act="Delete"
        working="Saving…"
        onAct={() => act('delete')()}
      />
      <Sheet {...frame('sheet')} title="Drawer">
        <SearchField name="Search" clearName="Clear" value={search} onValueChange={setSearch} />
      </Sheet>
    </main>
  );
}

import { useState } from 'react';
import '@/components/shell/titleBar.css';
import {
  Button,
  ConfirmDialog,
  Menu,
  MenuItem,
  NumberField,
  SearchField,
  Sheet,
  Slider,
  Switch,
} from '@/components/ui';

declare global {
  interface Window {
    /** What the controls asked for, in order. */
    acts: string[];
    /** Ends the oldest act that still works. */
    finish: (result?: unknown) => void;
  }
}

const working: ((result: unknown) => void)[] = [];
window.acts = [];
window.finish = (result) => working.shift()?.(result);

const act = (name: string) => (value?: unknown) => {
  window.acts.push(value === undefined ? name : `${name} ${value}`);
  return new Promise<unknown>((done) => working.push(done));
};

/** Controls whose acts end when a test says so. */
export function Trial() {
  const [open, setOpen] = useState<string | null>(null);
  const [search, setSearch] = useState('');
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
      <div data-testid="tile" onClick={() => window.acts.push('tile')} onPointerDown={() => window.acts.push('drag')}>
        <Menu trigger={<Button>Menu</Button>}>
          <MenuItem onSelect={() => window.acts.push('edit')}>Edit</MenuItem>
        </Menu>
      </div>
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

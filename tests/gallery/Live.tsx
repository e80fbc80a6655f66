/*
 * Puts the interface components on one page where they can be used by hand. Settings are saved to
 * local state after a short wait, which stands for a slow device, so the time between a choice and
 * its saved value can be seen. Overlays share one state that says which is open, and key caps show
 * their choice through useChoices. The theme switch acts through useTheme, while the language
 * choice only changes a field of this page.
 */
import { Copy, Ellipsis, Moon, Pencil, Repeat, Sun, Trash2 } from 'lucide-react';
import { useState } from 'react';
import { toast } from 'sonner';
import {
  Accordion,
  AccordionItem,
  Badge,
  Button,
  Checkbox,
  ChoiceCard,
  Choices,
  ConfirmDialog,
  Dialog,
  IconButton,
  IconTile,
  Menu,
  MenuItem,
  MenuLine,
  NumberField,
  OptionTile,
  Panel,
  PanelSection,
  Popover,
  SearchField,
  Segment,
  Select,
  Setting,
  Sheet,
  Skeleton,
  Slider,
  Switch,
  Tab,
  TabList,
  TabPanel,
  Tabs,
  TextField,
  useChoices,
  useTheme,
} from '@/components/ui';

/**
 * Resolves after the given time and never rejects, so the waits on this page show slow saves but
 * no failed ones.
 */
const soon = (ms = 600) => new Promise<void>((done) => setTimeout(done, ms));
/**
 * Serves both as effect tiles and as filler buttons in the right sheet. The first effect set in
 * Controls has to be one of these names.
 */
const effects = ['Wave Flow', 'Cloud Scroll', 'Neon Glow', 'Vortex Spin', 'Blossom Bloom', 'Steady Glow'];

function Overlays() {
  // A single value for four overlays, so at most one of them is open; opening another replaces it.
  const [open, setOpen] = useState<'confirm' | 'dialog' | 'right' | 'bottom' | null>(null);
  // Shared by the popover, the dialog and the search field, so text typed in one shows up in the
  // others.
  const [name, setName] = useState('');
  // Ties an overlay to its name in the shared state. With 'right' open, frame('right') gives open
  // as true and frame('dialog') gives false; a close request sets null.
  const frame = (which: typeof open) => ({
    open: open === which,
    onOpenChange: (next: boolean) => setOpen(next ? which : null),
  });
  // One element serves the dialog and both sheets, as it closes whichever is open. The confirm
  // dialog takes its cancel text as a property instead.
  const leave = <Button onClick={() => setOpen(null)}>Cancel</Button>;
  // The confirm action returns a promise of 800 ms, which gives the dialog something to wait for.
  // Among the messages, the infinite duration keeps one from leaving by itself, and the sentence
  // repeated three times shows how a long text wraps.
  return (
    <div className="flex flex-wrap gap-2">
      <Button onClick={() => setOpen('confirm')}>Confirm…</Button>
      <Button onClick={() => setOpen('dialog')}>Dialog…</Button>
      <Button onClick={() => setOpen('right')}>Right…</Button>
      <Button onClick={() => setOpen('bottom')}>Bottom…</Button>
      <Menu
        trigger={
          <IconButton name="More">
            <Ellipsis />
          </IconButton>
        }
      >
        <MenuItem onSelect={() => setOpen('dialog')}>
          <Pencil />
          Edit
        </MenuItem>
        <MenuItem onSelect={() => toast.success('Copied')}>
          <Copy />
          Copy
        </MenuItem>
        <MenuLine />
        <MenuItem destructive onSelect={() => setOpen('confirm')}>
          <Trash2 />
          Delete
        </MenuItem>
      </Menu>
      <IconButton name="Repeat" aria-pressed>
        <Repeat />
      </IconButton>
      <IconButton name="Not now" tip="Needs a keyboard" disabled>
        <Repeat />
      </IconButton>
      <Button look="remove" size="sm">
        <Trash2 />
        Delete
      </Button>
      <Popover name="Colour" trigger={<Button>Popover</Button>}>
        <TextField name="Hex" value={name} onValueChange={setName} />
      </Popover>
      <Button onClick={() => toast.error('Failed to write to device', { description: 'The keyboard did not answer.' })}>
        Error
      </Button>
      <Button
        onClick={() =>
          toast.warning('A new firmware is ready', {
            duration: Infinity,
            action: { label: 'Update', onClick: () => {} },
          })}
      >
        Lasting
      </Button>
      <Button
        onClick={() =>
          toast.info(`${'Press each key fully to the bottom and hold until the key cap turns green. '.repeat(3)}`)}
      >
        Long
      </Button>
      <ConfirmDialog
        {...frame('confirm')}
        title="Delete this advanced key configuration?"
        about="This will save to the keyboard and remove the advanced key from this key slot."
        cancel="Cancel"
        act="Delete"
        working="Saving…"
        danger
        onAct={() => soon(800)}
      />
      <Dialog
        {...frame('dialog')}
        title="Rename this profile?"
        actions={
          <>
            {leave}
            <Button look="primary">Save</Button>
          </>
        }
      >
        <TextField name="Name" className="w-full" value={name} onValueChange={setName} />
      </Dialog>
      <Sheet {...frame('right')} title="Create Custom Key" about="Create a media key." actions={leave}>
        <SearchField
          name="Search apps"
          clearName="Clear"
          count={3}
          className="w-full"
          value={name}
          onValueChange={setName}
        />
        <div className="mt-4 grid gap-2">
          {effects.map((one) => <Button key={one}>{one}</Button>)}
        </div>
      </Sheet>
      <Sheet {...frame('bottom')} side="bottom" title="Materials" actions={leave}>
        <div className="h-60" />
      </Sheet>
    </div>
  );
}

/** Key caps are no controls, but show a choice in the same way: at once, and marked until it is held. */
function Caps() {
  // The saved legend of each cap. The caps are drawn from these keys, and since updates only
  // replace values, their number and order stay the same.
  const [held, setHeld] = useState<Record<string, string>>({ Q: 'Q', W: 'W', E: 'E', R: 'R' });
  const { chosen, choose, markOf } = useChoices<string, string>();
  // Switches between the cap's own letter and Esc, judged by the saved legend: Q becomes Esc, and
  // once that is saved, the next click brings Q back. A second click before the save asks for Esc
  // again.
  const turn = (key: string) =>
    choose([key], held[key] === key ? 'Esc' : key, async (legend) => {
      // The saved legend changes only after this wait; until then the cap shows the choice that
      // useChoices holds.
      await soon(700);
      // Builds on the newest record, so two caps saved at nearly the same time don't undo each
      // other.
      setHeld((now) => ({ ...now, [key]: legend }));
    });
  // A pending choice comes before the saved legend, which is the fallback when the key has no
  // entry in chosen.
  return (
    <div className="flex gap-2">
      {Object.keys(held).map((key) => (
        <IconTile
          key={key}
          icon={<b>{chosen.get(key)?.value ?? held[key]}</b>}
          onClick={() => turn(key)}
          {...markOf(key)}
        />
      ))}
    </div>
  );
}

function Controls() {
  // Holds saved values only. What a control shows while a save runs is up to the control.
  const [state, setState] = useState({
    on: true,
    tick: false,
    layer: 1,
    effect: 'Neon Glow',
    language: 'en',
    light: 4,
    travel: 0.8,
    x: 545,
  });
  // Takes a field name and returns the handler for that field, with K tying the value to the
  // field's type. The handler's promise settles after the new value has been handed to the state,
  // so a control can wait for it.
  const set = <K extends keyof typeof state>(key: K) => async (value: (typeof state)[K]) => {
    await soon(700);
    // Merges one field into the newest state. If brightness and layer change within the same 700
    // ms, both stay, where a copy taken before the wait would bring back an old value.
    setState((now) => ({ ...now, [key]: value }));
  };
  // The vertical slider and the number field for travel share one field, so they need the same
  // range and step; a value committed in one reaches the other once it is saved. The number beside
  // Brightness is the saved value too, so it follows the slider's commit by 700 ms.
  return (
    <div className="grid grid-cols-2 gap-6">
      <Panel>
        <PanelSection className="grid gap-4">
          <Setting
            label="Rapid Trigger (RT)"
            help="Set press and release independently for more precise trigger timing."
          >
            <Switch checked={state.on} onCheckedChange={set('on')} />
          </Setting>
          <Setting label="Layer">
            <Select
              value={state.layer}
              onValueChange={set('layer')}
              options={[0, 1, 2].map((value) => ({ value, label: `Layer ${value}` }))}
            />
          </Setting>
          <Setting label="Position" help="In pixels">
            <NumberField
              value={state.x}
              min={0}
              max={800}
              unit="px"
              className="w-32"
              onValueCommit={set('x')}
            />
          </Setting>
          <label className="flex items-center gap-2">
            <Checkbox checked={state.tick} onCheckedChange={set('tick')} />
            Colour drift
          </label>
          <div className="grid gap-1">
            <div className="flex justify-between">
              Brightness<b>{state.light}</b>
            </div>
            <Slider name="Brightness" value={state.light} min={0} max={5} onValueCommit={set('light')} />
          </div>
        </PanelSection>
        <PanelSection title="Language" about="Choose the interface language">
          <Choices
            name="Language"
            value={state.language}
            onValueChange={set('language')}
            className="mt-4 grid grid-cols-2 gap-3"
          >
            <ChoiceCard value="en">English</ChoiceCard>
            <ChoiceCard value="es" picture={<div className="h-12 bg-stage" />}>
              Español
            </ChoiceCard>
          </Choices>
        </PanelSection>
      </Panel>
      <div className="grid content-start gap-4">
        <Choices name="Effect" value={state.effect} onValueChange={set('effect')} className="grid grid-cols-4 gap-1.5">
          {effects.map((effect) => (
            <OptionTile key={effect} value={effect}>
              {effect}
            </OptionTile>
          ))}
        </Choices>
        <Caps />
        <div className="flex h-52 gap-6">
          <Slider
            name="Travel"
            orientation="vertical"
            inverted
            value={state.travel}
            min={0.1}
            max={4}
            step={0.01}
            onValueCommit={set('travel')}
          />
          <NumberField
            name="Travel"
            className="w-20 self-start"
            value={state.travel}
            min={0.1}
            max={4}
            step={0.01}
            unit="mm"
            onValueCommit={set('travel')}
          />
          <div className="grid flex-1 content-start gap-2">
            <Skeleton className="h-8" />
            <Skeleton className="h-8 w-2/3" />
          </div>
        </div>
        <div className="flex gap-2">
          <Badge>USB-C Wired</Badge>
          <Badge tone="family-cyan">Dynamic effect</Badge>
          <Badge tone="family-purple">Music reactive</Badge>
        </div>
      </div>
    </div>
  );
}

export function Live() {
  // The resolved theme can be undefined, so the segment below falls back to dark.
  const { resolvedTheme, setTheme } = useTheme();
  // The two names must match the values of the tabs and of their panels, as that is how a panel is
  // found.
  const [tab, setTab] = useState<'keys' | 'mouse'>('keys');
  // A list of item values, so more than one item can be open; Media starts open and System closed.
  const [open, setOpen] = useState(['media']);
  return (
    <main className="grid h-screen content-start gap-4 overflow-auto bg-bench px-6 py-4">
      <Controls />
      <div className="flex justify-between">
        <Overlays />
        <Segment
          name="Theme"
          value={resolvedTheme ?? 'dark'}
          onValueChange={setTheme}
          options={[
            { value: 'dark', label: <Moon size={14} /> },
            { value: 'light', label: <Sun size={14} /> },
          ]}
        />
      </div>
      <Tabs value={tab} onValueChange={setTab}>
        <TabList name="Keys">
          <Tab value="keys" count={104}>
            Keyboard Keys
          </Tab>
          <Tab value="mouse">Mouse Buttons</Tab>
        </TabList>
        <TabPanel value="keys" className="pt-2">
          <Accordion open={open} onOpenChange={setOpen}>
            <AccordionItem value="media" title="Media">
              <div className="flex gap-2">
                <IconTile icon={<b>M1</b>} caption="Macro" recorded />
                <IconTile icon={<Sun />} caption="Brighter" />
              </div>
            </AccordionItem>
            <AccordionItem value="system" title="System">
              <IconTile icon={<Moon />} caption="Sleep" />
            </AccordionItem>
          </Accordion>
        </TabPanel>
        <TabPanel value="mouse" className="pt-4">
          Mouse
        </TabPanel>
      </Tabs>
    </main>
  );
}

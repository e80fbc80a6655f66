/*
 * Draws a still picture of the kit: buttons, inputs, empty states, progress and tiles in chosen
 * states, beside copies of messages, a menu, a tip and a dialog. Sheet renders Theme twice, and
 * Theme lays out the rows and puts Floating between them. No state is kept; values are constants,
 * and what the controls report is dropped. Looks that need a pointer or the focus are drawn with
 * classes or data attributes, so a screenshot needs no input first.
 */
import {
  Calculator,
  CircleCheck,
  Copy,
  Cpu,
  Info,
  OctagonX,
  Pencil,
  Play,
  SquareStack,
  Trash2,
  TriangleAlert,
  Unplug,
  Usb,
  Volume2,
} from 'lucide-react';
import type { ReactNode } from 'react';
import {
  Button,
  Checkbox,
  EmptyState,
  IconTile,
  Progress,
  SearchField,
  Segment,
  Slider,
  Switch,
  Tile,
} from '@/components/ui';

/**
 * The values passed below are constants and this handler stores nothing, so a click on a control
 * changes no state of the sheet.
 */
const nothing = () => {};
/**
 * The value is its own label: 'URL' becomes { value: 'URL', label: 'URL' }. 'All' has to stay in
 * the list, because Segment is given it as its current value.
 */
const targets = ['All', 'URL', 'App'].map((value) => ({ value, label: value }));

/**
 * Type, icon and text of a message. The type serves as React key and as data-type, so it must be
 * unique here and be one that the message styles know.
 */
const messages: [string, ReactNode, string][] = [
  ['success', <CircleCheck />, 'Key updated'],
  ['error', <OctagonX />, 'Failed to write to device'],
  ['warning', <TriangleAlert />, 'Partial restore failed: Windows Fn Layer'],
  ['info', <Info />, 'Canvas cleared'],
];

/**
 * The flex container matters to its children: the Tile in the last row has flex-1 and takes the
 * width that the icon tiles leave.
 */
const Row = ({ children }: { children: ReactNode }) => <div className="flex items-center gap-2">{children}</div>;

/** What floats is drawn here in place, so that one picture shows it in both themes. */
const Floating = () => (
  <>
    <div className="grid grid-cols-2 items-start gap-5">
      <div className="grid gap-2">
        {messages.map(([type, icon, text]) => (
          <div
            key={type}
            className="ui-toast !static !w-full !transform-none !opacity-100"
            data-sonner-toast=""
            data-type={type}
          >
            <div data-icon="">{icon}</div>
            {text}
          </div>
        ))}
      </div>
      <div className="flex items-start gap-5">
        <div className="ui-menu">
          <div className="ui-menu-item">
            <Play />
            Preview
          </div>
          <div className="ui-menu-item" data-highlighted="">
            <Pencil />
            Edit
          </div>
          <div className="ui-menu-item">
            <Copy />
            Copy
          </div>
          <div className="ui-menu-line" />
          <div className="ui-menu-item is-destructive">
            <Trash2 />
            Delete
          </div>
        </div>
        <span className="ui-tip !static">Actuation: 0.800 mm</span>
      </div>
    </div>
    <div className="ui-dialog !static !m-0 !w-auto">
      <h2 className="title">Delete this advanced key configuration?</h2>
      <p className="about">This will save to the keyboard and remove the advanced key from this key slot.</p>
      <div className="acts">
        <Button>Cancel</Button>
        <Button look="danger">Delete</Button>
      </div>
    </div>
  </>
);

/**
 * The theme goes into the class list as it is, so it must be the name of a theme class. The height
 * is that of the window and the overflow is hidden: rows that no longer fit are cut off, not
 * scrolled to, so something added here can push the last row out of the picture. The Hover and
 * Focus buttons get their look from classes, as a document has just one focused element at a time.
 */
const Theme = ({ theme }: { theme: string }) => (
  <main className={`${theme} flex h-screen flex-col gap-5 overflow-hidden bg-bench px-7 py-6 text-foreground`}>
    <Row>
      <Button look="primary">Confirm</Button>
      <Button>Cancel</Button>
      <Button look="ghost">Feedback</Button>
      <Button look="danger">Delete</Button>
      <Button className="bg-card-hover">Hover</Button>
      <Button className="outline-2 outline-offset-2 outline-ring">Focus</Button>
      <Button disabled>Disabled</Button>
      <Button busy>Saving…</Button>
    </Row>
    <div className="flex items-center gap-4">
      <Switch checked onCheckedChange={nothing} name="On" />
      <Switch checked={false} onCheckedChange={nothing} name="Off" />
      <Checkbox checked onCheckedChange={nothing} name="On" />
      <Checkbox checked={false} onCheckedChange={nothing} name="Off" />
      <Segment name="Type" value="All" onValueChange={nothing} options={targets} />
      <SearchField
        name="Search"
        clearName="Clear"
        placeholder="Search"
        className="w-36"
        value=""
        onValueChange={nothing}
      />
      <Slider name="Brightness" className="flex-1" value={55} min={0} max={100} onValueCommit={nothing} />
    </div>
    <Floating />
    <div className="grid grid-cols-2 gap-5">
      <EmptyState
        className="h-53 rounded-lg bg-stage"
        icon={<Cpu />}
        title="No authorized devices"
        about="Connect a keyboard to open the device console for lighting, keys, and performance."
        actions={
          <Button look="primary" size="lg">
            <Usb />
            Scan Devices
          </Button>
        }
      />
      <EmptyState
        className="h-53 rounded-lg bg-stage"
        icon={<Unplug />}
        title="No device connected"
        about="Device Offline"
      />
    </div>
    <Progress name="Updating device" percent={62} />
    <Row>
      <IconTile icon={<Play />} caption="Play" />
      <IconTile icon={<Volume2 />} caption="Volume +" className="-translate-y-0.5 bg-card-hover" />
      <IconTile icon={<Calculator />} caption="Calculator" />
      <IconTile icon={<b>M1</b>} caption="Macro" recorded />
      <IconTile icon={<b>M2</b>} caption="Macro" disabled />
      <Tile
        className="flex-1"
        icon={<SquareStack />}
        title="Mod-Tap (MT)"
        about="Distinguish tap and hold on one key to trigger different actions."
      />
    </Row>
  </main>
);

/**
 * Both halves are in one document, so a name such as "Search" is there twice, and a lookup by name
 * has to be narrowed to one half.
 */
export const Sheet = () => (
  <div className="grid grid-cols-2">
    <Theme theme="dark" />
    <Theme theme="light" />
  </div>
);

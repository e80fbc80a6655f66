import { VirtualHid } from './hidFacility';
import { type Keeper, VirtualKeyboard, type PlugInOptions } from './keyboard';
import { later } from './later';

/** Hears of each keyboard that comes or goes. */
type PlugListener = (keyboard: VirtualKeyboard, plugged: boolean) => void;

const MERROW_87 = 12924;
/** Each model has a serial number of its own. A second keyboard of the same has none, as some real ones. */
const serialOf = (productId: number) => (0x1a00ff034009 + productId - MERROW_87).toString(16);

/** All virtual keyboards of one machine. They keep their place in the list when they are unplugged. */
export class KeyboardRack {
  readonly keyboards: VirtualKeyboard[] = [];
  readonly facility = new VirtualHid(this.keyboards);
  private readonly plugListeners = new Set<PlugListener>();

  /** `keep` gives the nth keyboard of a model a place for what it still knows after the program has ended. */
  constructor(private readonly keep?: (nth: number, productId: number) => Keeper) {
    this.onPlug((keyboard, plugged) => this.facility.announce(keyboard, plugged));
  }

  plugIn(options: PlugInOptions): VirtualKeyboard {
    const id = this.keyboards.length;
    const tell = (plugged: boolean) => this.plugListeners.forEach((listener) => listener(keyboard, plugged));
    const sameModel = this.keyboards.filter((other) => other.options.productId === options.productId).length;
    const serial = sameModel === 0 ? serialOf(options.productId) : '';
    const keyboard = new VirtualKeyboard(id, { serial, ...options }, tell, this.keep?.(sameModel, options.productId));
    this.keyboards.push(keyboard);
    later(0, () => tell(true));
    return keyboard;
  }

  onPlug(listener: PlugListener): () => void {
    this.plugListeners.add(listener);
    return () => this.plugListeners.delete(listener);
  }
}

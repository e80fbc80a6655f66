import { formatTime } from './time';

/** The badge with the time under the pointer. It follows the pointer without React. */
export class HoverTime {
  private badge: HTMLElement | null = null;

  /** Also when the page comes back: the pointer is elsewhere by then. */
  attach = (badge: HTMLElement | null): void => {
    this.badge = badge;
    this.hide();
  };

  /** Above an element. */
  show(time: number, clientX: number, over: Element): void {
    if (!this.badge) return;
    this.badge.textContent = formatTime(time);
    this.badge.style.translate = `calc(${clientX}px - 50%) calc(${over.getBoundingClientRect().top - 4}px - 100%)`;
    this.badge.hidden = false;
  }

  hide = (): void => {
    if (this.badge) this.badge.hidden = true;
  };
}

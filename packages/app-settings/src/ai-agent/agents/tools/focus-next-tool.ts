import { focusBeside } from '@velmora/ui/button/focus-beside';

/**
 * 加入 and 拿掉 remove the pressed button with its card. The focus goes to the next card, or to the search input after the
 * last one.
 */
export function focusNextTool(pressed: HTMLButtonElement): void {
  const list = pressed.closest('section');
  const search = pressed.closest('[data-test=tool-picker]')?.querySelector<HTMLElement>('input[type=search]');
  focusBeside(pressed, list?.querySelectorAll<HTMLButtonElement>('button[data-test-tool]') ?? [], search);
}

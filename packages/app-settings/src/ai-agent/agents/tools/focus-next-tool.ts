import { focusBeside } from '@velmora/ui/button/focus-beside';

/** 加入 and 拿掉 take the pressed button away with its card. The search box takes the focus after the last card. */
export function focusNextTool(pressed: HTMLButtonElement): void {
  const list = pressed.closest('section');
  const search = pressed.closest('[data-test=tool-picker]')?.querySelector<HTMLElement>('input[type=search]');
  focusBeside(pressed, list?.querySelectorAll<HTMLButtonElement>('button[data-test-tool]') ?? [], search);
}

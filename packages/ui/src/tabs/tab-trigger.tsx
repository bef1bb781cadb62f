import { firstBoxIn, writeIn } from '@velmora/core/web/first-box';
import { Tabs } from 'radix-ui';
import type { ComponentProps } from 'react';

const CONTROLS = 'a, button, input, textarea, select, [contenteditable=true]';

/**
 * Radix focuses a pressed tab with a script, and the browser would then show the focus ring that is meant for the
 * keyboard.
 *
 * After a click, the person can write at once in a panel that begins with a text box. The keyboard stays on the tabs.
 */
export const TabTrigger = (props: Omit<ComponentProps<typeof Tabs.Trigger>, 'onMouseDown' | 'onClick'>) => (
  <Tabs.Trigger
    {...props}
    onMouseDown={({ button, currentTarget }) => {
      if (button === 0) currentTarget.focus({ focusVisible: false });
    }}
    onClick={({ detail, currentTarget }) => {
      const panel = document.getElementById(currentTarget.getAttribute('aria-controls') ?? '');
      const box = firstBoxIn(panel);
      if (detail > 0 && box && box === panel?.querySelector(CONTROLS)) writeIn(box);
    }}
  />
);

import { Tabs } from 'radix-ui';
import type { ComponentProps } from 'react';

/**
 * Radix focuses a pressed tab with a script, and the browser would then show the focus ring that is meant for the
 * keyboard.
 */
export const TabTrigger = (props: Omit<ComponentProps<typeof Tabs.Trigger>, 'onMouseDown'>) => (
  <Tabs.Trigger
    {...props}
    onMouseDown={({ button, currentTarget }) => {
      if (button === 0) currentTarget.focus({ focusVisible: false });
    }}
  />
);

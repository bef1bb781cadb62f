import { useImperativeHandle, type Ref, type RefObject } from 'react';

export interface OutsideTriggerProps {
  id?: string;
  control: RefObject<HTMLElement | null>;
  ref?: Ref<HTMLElement>;
}

/**
 * Replaces the trigger of a menu or a panel whose button is shown before its code has loaded. The menu is positioned
 * beside the button, and returns the focus to it. The button must set its own ARIA attributes.
 */
export function OutsideTrigger({ control, ref }: OutsideTriggerProps) {
  useImperativeHandle(ref, () => control.current!);
  return null;
}

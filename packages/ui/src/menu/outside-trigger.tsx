import { useImperativeHandle, type Ref, type RefObject } from 'react';

export interface OutsideTriggerProps {
  id?: string;
  control: RefObject<HTMLElement | null>;
  ref?: Ref<HTMLElement>;
}

/**
 * Stands in a menu or a panel for its button, where that is drawn before their code is there. The menu is placed beside
 * the button and gives it the focus back; the button says by itself what it opens.
 */
export function OutsideTrigger({ control, ref }: OutsideTriggerProps) {
  useImperativeHandle(ref, () => control.current!);
  return null;
}

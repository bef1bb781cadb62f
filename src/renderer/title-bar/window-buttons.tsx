/*
 * Draws the minimize, maximize or restore, and close buttons, and passes each press on through the
 * window controls. The middle button's words and icon follow the state that the hook reads once
 * and then keeps current by subscription. A press does not set that state itself; it changes when
 * the controls report it.
 */
import { cn } from '@velmora/core/look/cn';
import { useEffect, useState } from 'react';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import { TitleBarButton } from './title-bar-button';

type WindowControls = VelmoraDesktop['windowControls'];

/** As wide as the system's own buttons. */
export const WINDOW_BUTTON_CLASS = 'h-full w-11.5 text-sm';

const PLAIN_CLASS = cn(WINDOW_BUTTON_CLASS, 'hover:bg-surface-hover hover:text-ink');
const CLOSE_CLASS = cn(WINDOW_BUTTON_CLASS, 'hover:bg-danger hover:text-white');

/** The buttons of a window without a system frame. */
export function WindowButtons({ controls }: { controls: WindowControls }) {
  const isMaximized = useMaximized(controls);
  return (
    <>
      <TitleBarButton
        words="最小化"
        icon="minus"
        look={PLAIN_CLASS}
        onPress={() => void controls.minimize()}
      />
      <TitleBarButton
        words={isMaximized ? '還原' : '最大化'}
        icon={isMaximized ? 'windowRestore' : 'windowMaximize'}
        look={PLAIN_CLASS}
        onPress={() => void controls.toggleMaximize()}
      />
      <TitleBarButton words="關閉" icon="x" look={CLOSE_CLASS} onPress={() => void controls.close()} />
    </>
  );
}

export function useMaximized(controls: Pick<WindowControls, 'isMaximized' | 'onMaximizedChange'>): boolean {
  // False until the first answer or change arrives, so a window that is already maximized shows
  // the maximize button for a moment.
  const [isMaximized, setMaximized] = useState(false);
  useEffect(() => {
    let isDrawn = true;
    // Subscribed before the current state is read, so that no change between the two is missed.
    const stopListening = controls.onMaximizedChange(setMaximized);
    void controls.isMaximized().then((answer) => {
      // A promise cannot be cancelled, so an answer that comes after the unmount, or after the
      // controls were replaced, is dropped here.
      if (isDrawn) setMaximized(answer);
    });
    return () => {
      isDrawn = false;
      stopListening();
    };
  }, [controls]);
  return isMaximized;
}

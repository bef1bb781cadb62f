import type { VelmoraDesktop } from '../../shared/velmora-desktop';

/** The width of macOS's three window buttons in screen pixels, including the same space after them as before them. */
export const SYSTEM_BUTTONS_ROOM = 78;

const ROOM_PROPERTY = '--system-buttons-room';

/** An empty space over which macOS draws its window buttons. */
export function SystemButtonsRoom() {
  return (
    <div
      aria-hidden
      data-test="title-bar-system-buttons-room"
      style={{ width: `var(${ROOM_PROPERTY}, ${SYSTEM_BUTTONS_ROOM}px)` }}
      className="shrink-0"
    />
  );
}

/** The buttons have the same size at every zoom, and are hidden in full screen. */
export function followSystemButtonsRoom(
  windowView: VelmoraDesktop['windowView'],
  root: Pick<HTMLElement, 'style'>,
): void {
  windowView.onChange(({ zoom, fullScreen }) => {
    root.style.setProperty(ROOM_PROPERTY, `${fullScreen ? 0 : SYSTEM_BUTTONS_ROOM / zoom}px`);
  });
}

import type { VelmoraDesktop } from '../../shared/velmora-desktop';

/** Pixels of the screen that macOS's three window buttons take, with as much space after them as before. */
export const SYSTEM_BUTTONS_ROOM = 78;

const ROOM_PROPERTY = '--system-buttons-room';

/** macOS draws its window buttons over this. */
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

/** The buttons keep their size at every zoom, and are gone in full screen. */
export function followSystemButtonsRoom(
  windowView: VelmoraDesktop['windowView'],
  root: Pick<HTMLElement, 'style'>,
): void {
  windowView.onChange(({ zoom, fullScreen }) => {
    root.style.setProperty(ROOM_PROPERTY, `${fullScreen ? 0 : SYSTEM_BUTTONS_ROOM / zoom}px`);
  });
}

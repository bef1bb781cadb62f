const ROOM = ['pb-3', 'pb-20', 'pb-32'] as const;

/** The room at the end of a sidebar's list for the round buttons in its corner, so that they cover no row. */
export const cornerRoomClass = (buttons: number): string => ROOM[Math.min(buttons, ROOM.length - 1)]!;

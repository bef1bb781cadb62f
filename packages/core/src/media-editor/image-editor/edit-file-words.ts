import { deviceTimeText } from '../../time/device-time-text';

/** A design's name wherever it is shown. */
export function editFileName({ name }: { name?: string | null }): string {
  return name ?? '未命名設計';
}

/** The name of a new design that was made from a picture. */
export function pictureEditFileName(at: string): string {
  return `Design ${formatHistoryDate(at)}`;
}

/** When a design or a version was saved, in the device's time zone. */
export function formatHistoryDate(time: string): string {
  return deviceTimeText(new Date(time));
}

export const LEAVE_UNSAVED_DESIGN = '目前的設計有修改沒能存到網站上，離開之後就會消失。仍要離開嗎？';

import { readFile } from 'node:fs/promises';
import { isRecord } from '../../shared/is-record';
import type { MessageBoxOptions } from '../desktop-shell/desktop-shell';
import { writeSmallFile } from '../files/write-small-file';

export interface MoveOfferParts {
  readonly platform: string;
  readonly packaged: boolean;
  isInApplicationsFolder(): boolean;
  /** Returns whether the program was moved. It then quits and opens again from there. Throws if the move fails. */
  moveToApplicationsFolder(): boolean;
  /** Returns the index of the pressed button. */
  showMessageBox(options: MessageBoxOptions): Promise<number>;
  /** The path of the file that records that the person does not want to move the program. */
  readonly markerPath: string;
}

const MOVE = 0;
const STAY = 1;

const MOVE_QUESTION: MessageBoxOptions = {
  type: 'question',
  message: '要把 Velmora 移到「應用程式」檔案夾嗎？',
  detail: '從「應用程式」開啟的 Velmora 才會自動更新到新版本。',
  buttons: ['移到「應用程式」', '不要移動'],
  defaultId: MOVE,
  cancelId: STAY,
};

/**
 * macOS: a program that was opened from a disk image or the downloads folder cannot update itself, so this offers
 * once to move it. Returns whether it was moved.
 */
export async function offerMoveToApplications(parts: MoveOfferParts): Promise<boolean> {
  const { platform, packaged, markerPath, showMessageBox } = parts;
  if (platform !== 'darwin' || !packaged || parts.isInApplicationsFolder()) return false;
  if (await hasDeclined(markerPath)) return false;

  if ((await showMessageBox(MOVE_QUESTION)) !== MOVE) {
    await keepDeclined(markerPath);
    return false;
  }
  try {
    return parts.moveToApplicationsFolder();
  } catch (error) {
    await showMessageBox(moveFailedBox(error));
    return false;
  }
}

/** If this cannot be saved, the person is asked again at the next start. */
export async function keepDeclined(markerPath: string): Promise<void> {
  try {
    await writeSmallFile(markerPath, JSON.stringify({ declined: true }));
  } catch (error) {
    console.warn('The answer 不要移動 was not kept.', error);
  }
}

async function hasDeclined(markerPath: string): Promise<boolean> {
  try {
    const marker: unknown = JSON.parse(await readFile(markerPath, 'utf8'));
    return isRecord(marker) && marker.declined === true;
  } catch {
    return false;
  }
}

const moveFailedBox = (error: unknown): MessageBoxOptions => ({
  type: 'warning',
  message: '沒有移動 Velmora',
  detail: `你可以在 Finder 裡把它拖到「應用程式」。\n\n${(error instanceof Error && error.message) || String(error)}`,
  buttons: ['確定'],
});

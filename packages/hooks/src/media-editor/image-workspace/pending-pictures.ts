import { logError } from '@velmora/core/http/log-error';
import { isHeicFile } from '@velmora/core/media-file/picture-file-kinds';
import { type PicturePick, PickRefusal } from '@velmora/core/media-editor/picture-pick';
import { createOneAfterAnother } from '@velmora/core/async/one-after-another';
import type { PictureTurn } from '@velmora/core/platform/platform-interfaces';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** Shown in a list in place of a picture that is not ready yet. */
export interface PendingTile {
  id: number;
}

/** Converts a HEIC photo. Other files are returned as they are. */
export type ConvertPicture = (picture: File, turn: PictureTurn) => Promise<File>;

export interface PendingPicturesState {
  /** The key is the name of the list. A list without such tiles has no entry. */
  tiles: Readonly<Record<string, readonly PendingTile[]>>;
  /** Passes the pictures to `add` in the order in which they were picked, each as soon as it is ready. */
  receive(
    list: string,
    picks: readonly PicturePick[],
    add: (pictures: File[]) => void,
    convert: ConvertPicture,
  ): void;
  /** Drops the pictures that are still being prepared, without a message. */
  discard(list: string): void;
}

export type PendingPictures = StoreApi<PendingPicturesState>;

export interface PendingPicturesParts {
  notify(words: string, kind: 'error'): void;
}

type PickStep = 'convert' | 'download';
type PreparedPicture = { picture: File } | { refusal: string } | { failed: PickStep; reason: unknown };

const PICK_FAILURE_MESSAGES: Record<PickStep, (count: number) => string> = {
  convert: (count) => `${count} 張照片無法轉檔，沒有加入`,
  download: (count) => `${count} 張圖片無法載入，沒有加入`,
};
const PICK_STEPS = ['convert', 'download'] as const;

export const cardPicturesKey = (cardId: string) => `card:${cardId}`;
export const themePicturesKey = (themeId: string) => `theme:${themeId}`;

const NO_TILES: readonly PendingTile[] = [];
export const pendingFor = ({ tiles }: Pick<PendingPicturesState, 'tiles'>, list: string) =>
  tiles[list] ?? NO_TILES;

/** One store for the page, so that photos are still added after the person has opened another tab. */
export function createPendingPictures({ notify }: PendingPicturesParts): PendingPictures {
  const inTurn = createOneAfterAnother<string>();
  const discards = new Map<string, number>();
  let lastTile = 0;

  return createStore<PendingPicturesState>()((set, get) => {
    const setTiles = (list: string, kept: readonly PendingTile[]) => {
      const { [list]: _former, ...others } = get().tiles;
      set({ tiles: kept.length > 0 ? { ...others, [list]: kept } : others });
    };

    async function addInOrder(
      list: string,
      pictures: { tile: PendingTile; ready: Promise<PreparedPicture> }[],
      add: (pictures: File[]) => void,
      isDiscarded: () => boolean,
    ): Promise<void> {
      const failures: Record<PickStep, number> = { convert: 0, download: 0 };
      const refusals = new Set<string>();
      for (const { tile, ready } of pictures) {
        const outcome = await ready;
        if (isDiscarded()) return;
        if ('picture' in outcome) {
          try {
            add([outcome.picture]);
          } catch (error) {
            logError('Failed to put a picked image into its list:', error);
          }
        } else if ('refusal' in outcome) {
          refusals.add(outcome.refusal);
        } else {
          logError(`Failed to ${outcome.failed} a picked image:`, outcome.reason);
          failures[outcome.failed] += 1;
        }
        setTiles(
          list,
          pendingFor(get(), list).filter(({ id }) => id !== tile.id),
        );
      }
      for (const step of PICK_STEPS) {
        if (failures[step] > 0) notify(PICK_FAILURE_MESSAGES[step](failures[step]), 'error');
      }
      for (const words of refusals) notify(words, 'error');
    }

    return {
      tiles: {},

      receive(list, picks, add, convert) {
        if (picks.length === 0) return;
        const waiting = pendingFor(get(), list);
        if (waiting.length === 0 && picks.every(isReady)) {
          add([...picks]);
          return;
        }
        const pictures = picks.map((pick) => ({
          tile: { id: ++lastTile },
          ready: preparedPicture(pick, (picture) => convert(picture, { waiter: list })),
        }));
        setTiles(list, [...waiting, ...pictures.map(({ tile }) => tile)]);

        // After `discard`, later pictures do not wait for the dropped ones.
        const discardCount = discards.get(list) ?? 0;
        const isDiscarded = () => (discards.get(list) ?? 0) !== discardCount;
        void inTurn(() => addInOrder(list, pictures, add, isDiscarded), `${discardCount} ${list}`);
      },

      discard(list) {
        discards.set(list, (discards.get(list) ?? 0) + 1);
        if (list in get().tiles) setTiles(list, []);
      },
    };
  });
}

const isReady = (pick: PicturePick): pick is File => !(pick instanceof Promise) && !isHeicFile(pick);

/** Never rejects, because it may fail before anybody awaits it. */
async function preparedPicture(
  pick: PicturePick,
  convert: (picture: File) => Promise<File>,
): Promise<PreparedPicture> {
  let picture: File;
  try {
    picture = await pick;
  } catch (reason) {
    return reason instanceof PickRefusal ? { refusal: reason.words } : { failed: 'download', reason };
  }
  try {
    return { picture: await convert(picture) };
  } catch (reason) {
    return { failed: 'convert', reason };
  }
}

import type { AssetPickAnswer } from '@velmora/core/asset-picker/asset-pick-request';
import { uploadFailed } from '@velmora/core/conversation/send-box/attachment-limits';
import type { CustomTableField } from '@velmora/core/custom-table/field/custom-table-field';
import {
  isPictureFieldFile,
  MOST_FIELD_PICTURES,
  pictureFieldRefusal,
  pictureOfItem,
  TOO_MANY_FIELD_PICTURES,
  type FieldPicture,
} from '@velmora/core/custom-table/field-input/picture-values';
import { createStore, type StoreApi } from 'zustand/vanilla';
import {
  createPickedUploads,
  type PickedItem,
  type PickedUploads,
  type PickedUploadsParts,
} from '../media-editor/asset/picked-uploads';

type PictureField = Pick<CustomTableField, 'is_multiple'>;

export interface PicturePickOutcome {
  pictures: FieldPicture[];
  /** Why a file was left out. */
  error: string | null;
}

export interface PicturePicksState {
  /** The choices whose pictures are still being uploaded. */
  picks: readonly { id: number; items: readonly PickedItem[] }[];
  /** The last refusal or failure. */
  error: string | null;
}

export interface PicturePicks extends StoreApi<PicturePicksState> {
  /**
   * Uploads the chosen files, and returns the pictures to add to the field. `heldCount` returns the current number of
   * pictures in the field.
   */
  take(
    parts: PickedUploadsParts,
    field: PictureField,
    answer: NonNullable<AssetPickAnswer>,
    heldCount: () => number,
  ): Promise<PicturePickOutcome>;
  refuse(words: string): void;
}

/**
 * The pictures that are being added to a 圖片 field. Several choices can run at the same time, and all of them count for
 * the limit.
 */
export function createPicturePicks(): PicturePicks {
  const store = createStore<PicturePicksState>(() => ({ picks: [], error: null }));
  let nextId = 0;
  const others = (id: number) => store.getState().picks.filter((pick) => pick.id !== id);

  return {
    ...store,
    async take(parts, field, answer, heldCount) {
      const id = nextId++;
      const uploadingCount = () => others(id).reduce((count, { items }) => count + items.length, 0);
      const pick = startPicturePick(parts, field, answer, () => heldCount() + uploadingCount());

      const follow = () =>
        store.setState({ picks: [...others(id), { id, items: pick.uploads.getState().items }] });
      store.setState({ error: null });
      follow();
      const stop = pick.uploads.subscribe(follow);

      const outcome = await pick.outcome;
      stop();
      store.setState({ picks: others(id), error: outcome.error ?? store.getState().error });
      return outcome;
    },
    refuse: (error) => store.setState({ error }),
  };
}

export interface PicturePick {
  uploads: PickedUploads;
  outcome: Promise<PicturePickOutcome>;
}

/**
 * Starts adding the chosen pictures. Existing assets are used as they are, and files are uploaded as the person's
 * assets.
 */
function startPicturePick(
  parts: PickedUploadsParts,
  { is_multiple }: PictureField,
  answer: NonNullable<AssetPickAnswer>,
  heldCount: () => number,
): PicturePick {
  const uploads = createPickedUploads(parts, {
    most: is_multiple ? MOST_FIELD_PICTURES : 1,
    roomTaken: is_multiple ? heldCount : () => 0,
    takes: isPictureFieldFile,
    refusals: {
      tooMany: () => TOO_MANY_FIELD_PICTURES,
      refused: pictureFieldRefusal,
      failed: uploadFailed,
    },
  });

  async function run(): Promise<PicturePickOutcome> {
    if (answer.kind === 'files') await uploads.getState().addFiles(answer.files);
    else uploads.getState().addAssets(answer.assets);

    const assets = new Map(answer.kind === 'assets' ? answer.assets.map((asset) => [asset.id, asset]) : []);
    const { items, error } = uploads.getState();
    return {
      pictures: items.flatMap((item) => pictureOfItem(item, assets) ?? []),
      error: items.findLast(({ failure }) => failure !== null)?.failure ?? error,
    };
  }
  return { uploads, outcome: run() };
}

import { failedWords } from '@velmora/core/http/failure-lines';
import { logError } from '@velmora/core/http/log-error';
import { createAssetFromPicture } from '@velmora/core/media-editor/asset/asset-uploads';
import { CanvasTooLarge } from '@velmora/core/media-editor/image-editor/canvas-too-large';
import type { Size } from '@velmora/core/media-editor/image-editor/geometry';
import type { Layer } from '@velmora/core/media-editor/image-editor/layer';
import { atPress } from '@velmora/core/web/press/at-press';
import { loadAssets } from '@velmora/hooks/media-editor/asset/asset-reads';
import { keepEditedPicture } from '@velmora/hooks/media-editor/asset/keep-edited-picture';
import { useAssetWork } from '@velmora/hooks/media-editor/asset/use-asset-work';
import { useTabActions } from '@velmora/hooks/media-editor/frame/media-editor-context';
import type { ImageEditorStore } from '@velmora/hooks/media-editor/image-editor/image-editor-state';
import { useAlertBox } from '@velmora/hooks/platform/platform-context';
import { useState } from 'react';
import { flushSync } from 'react-dom';
import { writeInNextCard } from '../card/write-in-next-card';

const EDITED_PICTURE_PROMPT = '在圖像編輯器中編輯的圖片';

/** Exports the layers on a canvas of this size as a PNG data URL. Rejects if the picture would be incomplete. */
export type DrawMergedPicture = (layers: readonly Layer[], canvasSize: Size) => Promise<string>;

export interface PictureExports {
  /** Whether 智能設計 or 永久保存 is running. */
  busy: boolean;
  /** Handles 智能設計. A failure is reported to the person. */
  designInWorkspace(): Promise<void>;
  /**
   * Handles 永久保存. Returns false if there was nothing to save, and rejects if saving failed. Both are reported to the
   * person here.
   */
  makePermanent(): Promise<boolean>;
  /** Returns the picture for 下載. */
  drawPicture(): Promise<string>;
}

export function usePictureExports(
  store: ImageEditorStore,
  drawMergedPicture: DrawMergedPicture,
): PictureExports {
  const { http, fileUpload, assets } = useAssetWork();
  const alertBox = useAlertBox();
  const tabActions = useTabActions();
  const [busy, setBusy] = useState(false);

  const drawPicture = () => {
    const { layers, canvasSize } = store.getState();
    return drawMergedPicture(layers, canvasSize);
  };
  const hasLayer = () => {
    if (store.getState().layers.length > 0) return true;
    alertBox.tell('請先新增圖層');
    return false;
  };
  const withPicture = async <Result>(
    keep: (image: string) => Promise<Result>,
    failure: string,
  ): Promise<Result> => {
    // The cover takes the focus when it is rendered. That must happen now, because the person may soon be typing into
    // another text box.
    flushSync(() => setBusy(true));
    try {
      return await keep(await drawPicture());
    } catch (error) {
      logError('Failed to export the picture:', error);
      alertBox.tell(error instanceof CanvasTooLarge ? error.message : failedWords(error, failure));
      throw error;
    } finally {
      setBusy(false);
    }
  };

  return {
    busy,
    drawPicture,

    async designInWorkspace() {
      if (!hasLayer()) return;
      const press = atPress();
      const keep = (image: string) =>
        createAssetFromPicture(http, fileUpload, { image, prompt: EDITED_PICTURE_PROMPT });
      const saving = withPicture(keep, '操作失敗，請重試。').catch(() => null);
      await writeInNextCard(async () => {
        const asset = await saving;
        if (asset) assets.getState().prepend(asset);
        if (asset?.image_url) await tabActions.designInWorkspace(asset.image_url, null, press);
      });
    },

    async makePermanent() {
      if (!hasLayer()) return false;
      const reloadAssets = () => loadAssets({ http, assets });
      const keep = async (image: string) => {
        await keepEditedPicture({ http, fileUpload, reloadAssets }, image);
        return true;
      };
      return withPicture(keep, '永久保存失敗，請重試。');
    },
  };
}

import { IMAGE_FILE_ACCEPT } from '@velmora/core/media-file/picture-file-kinds';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useCallback } from 'react';
import { useAssetPickerBox } from '../../asset-picker/use-asset-picker-box';
import { editorPickRequest, pickedUploadOf, refusedUploadOf, type AskPicker } from './editor-pick';

export interface AssetPickBoxOptions {
  /** Prepares the page for the picked assets. If this resolves to false, none is inserted. */
  beforeAssets?(): Promise<boolean>;
}

/** One asset picker for all editors of a screen. The screen must render `box`, the open picker, with its dialogs. */
export function useAssetPickBox(options: AssetPickBoxOptions = {}) {
  const { ask, box, isOpen } = useAssetPickerBox();
  const { read: latest } = useLatest(options);

  const askPicker = useCallback<AskPicker>(
    async (kind) => {
      const answer = await ask(editorPickRequest(kind), kind === 'picture' ? IMAGE_FILE_ACCEPT : '');
      if (answer?.kind !== 'assets') return answer;
      const isReady = (await latest().beforeAssets?.()) ?? true;
      return { kind: 'picked', entries: answer.assets.map(isReady ? pickedUploadOf : refusedUploadOf) };
    },
    [ask, latest],
  );
  return { askPicker, box, isOpen };
}

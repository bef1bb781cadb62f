import type { AssetPickAnswer, AssetPickRequest } from '@velmora/core/asset-picker/asset-pick-request';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { keepUsedAsset } from '@velmora/hooks/media-editor/asset/keep-used-asset';
import { useLatePart } from '@velmora/shell/frame/late-part/use-late-part';
import { type ReactNode, useCallback } from 'react';
import { useOpenQuestion } from '../question/use-open-question';

const loadPicker = () => import('./asset-picker-modal');

export interface AssetPickerBox {
  /**
   * `accept` is for the file chooser; "" allows any file. If another question is still open, it is answered with null.
   */
  ask: (request: AssetPickRequest, accept: string) => Promise<AssetPickAnswer>;
  isOpen: () => boolean;
  close: () => void;
  /** The window of the open question. The screen must render it. */
  box: ReactNode;
}

/** The asset picker of one screen. */
export function useAssetPickerBox(): AssetPickerBox {
  const { open, ask, isOpen, close } = useOpenQuestion<
    { request: AssetPickRequest; accept: string },
    AssetPickAnswer
  >();
  const late = useLatePart(loadPicker, Boolean(open), close);
  const http = useHttpClient();
  return {
    ask: useCallback(
      async (request, accept) => {
        const answer = await ask({ request, accept });
        const picked = answer?.kind === 'assets' ? answer.assets : [];
        for (const { id, is_permanent } of picked) if (!is_permanent) void keepUsedAsset(http, id);
        return answer;
      },
      [ask, http],
    ),
    isOpen,
    close,
    box: open && late && <late.AssetPickerModal key={open.id} {...open.question} onAnswer={open.answer} />,
  };
}

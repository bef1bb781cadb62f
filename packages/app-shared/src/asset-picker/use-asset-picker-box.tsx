import type { AssetPickAnswer, AssetPickRequest } from '@velmora/core/asset-picker/asset-pick-request';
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
  return {
    ask: useCallback((request, accept) => ask({ request, accept }), [ask]),
    isOpen,
    close,
    box: open && late && <late.AssetPickerModal key={open.id} {...open.question} onAnswer={open.answer} />,
  };
}

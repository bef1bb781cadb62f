import type { AddressPurpose, AskForAddress } from '@velmora/editor/content-editor/link-commands';
import { useCallback, type ReactNode } from 'react';
import { useTextQuestion } from '../question/use-text-question';

const TITLES: Record<AddressPurpose, string> = { link: '加入超連結', bookmark: '加入網路書籤' };

/** The editor's own dialog that asks for the address of a link or a bookmark. */
export function useAddressQuestion(): { ask: AskForAddress; box: ReactNode } {
  const { ask, box } = useTextQuestion();
  return {
    ask: useCallback(
      (purpose) => ask({ title: TITLES[purpose], placeholder: '貼上連結', testId: 'editor-address' }),
      [ask],
    ),
    box,
  };
}

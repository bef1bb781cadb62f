import { useLostWordsToast } from '@velmora/app-shared/toast/use-lost-words-toast';
import { FAVORITE_WORDS } from '@velmora/core/media-editor/favorite/favorite-words';
import { useAssetWork } from '@velmora/hooks/media-editor/asset/use-asset-work';
import type { AssetWork } from '@velmora/hooks/media-editor/asset/asset-work';

/**
 * Returns the `AssetWork` for a request with a name that was typed in an input that is already closed. If the request
 * fails, the person can copy the name from the message.
 */
export function useWorkOfferingName(): (name: string) => AssetWork {
  const work = useAssetWork();
  const offerLostWords = useLostWordsToast();
  return (name) => ({
    ...work,
    say: (words, kind, options) =>
      kind === 'error'
        ? offerLostWords({ title: words, words: name, copyLabel: FAVORITE_WORDS.copyName })
        : work.say(words, kind, options),
  });
}

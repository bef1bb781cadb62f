import { useLostWordsToast } from '@velmora/app-shared/toast/use-lost-words-toast';
import { useAssetWork } from '@velmora/hooks/media-editor/asset/use-asset-work';
import type { AssetWork } from '@velmora/hooks/media-editor/asset/asset-work';

/**
 * For requests with a name whose input has been closed since. If the site refuses the name, it can be copied from the
 * message.
 */
export function useKeptName(): (name: string) => AssetWork {
  const work = useAssetWork();
  const offerLostWords = useLostWordsToast();
  return (name) => ({
    ...work,
    say: (words, kind, options) =>
      kind === 'error'
        ? offerLostWords({ title: words, words: name, copyLabel: '複製名稱' })
        : work.say(words, kind, options),
  });
}

import { SHARE_LINK_WORDS, SHARE_TAB_WORDS } from '@velmora/core/sharing/share-words';
import { useCopy } from '@velmora/hooks/shared/use-copy';
import { Button } from '@velmora/ui/button/button';
import { TextInput } from '@velmora/ui/form/text-box/text-input';

/** The address of a Share Page, which can be copied with the button or by hand. */
export function ShareLink({ link }: { link: string }) {
  const { copy, justCopied } = useCopy();
  return (
    <div className="flex items-center gap-2">
      <TextInput
        readOnly
        value={link}
        aria-label={SHARE_TAB_WORDS.externalLink}
        data-test="share-link"
        className="min-w-0 text-ellipsis bg-surface-4"
        onFocus={(event) => event.currentTarget.select()}
      />
      {/* The width is that of its longer label, so that nothing moves. */}
      <Button data-test="share-link-copy" className="min-w-21" onClick={() => void copy(link)}>
        {justCopied() ? SHARE_LINK_WORDS.copied : SHARE_LINK_WORDS.copy}
      </Button>
    </div>
  );
}

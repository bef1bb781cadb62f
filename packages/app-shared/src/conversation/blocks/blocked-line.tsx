import { BLOCKED_LINE_WORDS, REVEAL_WORDS } from '@velmora/core/conversation/blocks/person-block-words';
import { Button } from '@velmora/ui/button/button';

/** Shown in place of a message from a sender whom the person has blocked. */
export function BlockedLine({ onReveal }: { onReveal: () => void }) {
  return (
    <p data-test="blocked-line" className="mt-2 flex items-center gap-2 pl-10 text-xs text-muted sm:pl-11">
      {BLOCKED_LINE_WORDS}
      <Button variant="link" className="text-xs" onClick={() => onReveal()}>
        {REVEAL_WORDS}
      </Button>
    </p>
  );
}

import { bringIntoView } from '@velmora/ui/form/bring-into-view';
import { StatusText } from '@velmora/ui/form/status-text';

/** An error message. Without a text, nothing is shown. */
export function FailureLine({ words }: { words: string | false | null }) {
  return words ? (
    <StatusText key={words} ref={bringIntoView} tone="error" role="alert" className="scroll-mb-4">
      {words}
    </StatusText>
  ) : null;
}

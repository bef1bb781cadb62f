import { StatusText } from '@velmora/ui/form/status-text';

/** Draws nothing without words. */
export function FailureLine({ words }: { words: string | false | null }) {
  return words ? (
    <StatusText tone="error" role="alert">
      {words}
    </StatusText>
  ) : null;
}

import { StatusText } from '@velmora/ui/form/status-text';

/** Stands in the footer, which stays in view however far a dialog's body has scrolled. */
export function SubmitFailure({ words }: { words: string | null }) {
  return (
    words && (
      <StatusText role="alert" tone="error" className="mr-auto">
        {words}
      </StatusText>
    )
  );
}

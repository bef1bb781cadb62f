import { StatusText } from '@velmora/ui/form/status-text';

/** Shown in the footer, which is visible however far the dialog is scrolled. */
export function SubmitFailure({ words }: { words: string | null }) {
  return (
    words && (
      <StatusText role="alert" tone="error" className="mr-auto">
        {words}
      </StatusText>
    )
  );
}

import { bringIntoView } from '@velmora/ui/form/bring-into-view';
import { StatusText } from '@velmora/ui/form/status-text';

/** An error message below its field. It scrolls into view, because these forms are taller than their dialogs. */
export function ErrorLine({ words, testId }: { words: string | null | undefined; testId?: string }) {
  if (!words) return null;
  return (
    <StatusText
      key={words}
      ref={bringIntoView}
      tone="error"
      size="xs"
      role="alert"
      className="scroll-mt-20 scroll-mb-4"
      data-test={testId}
    >
      {words}
    </StatusText>
  );
}

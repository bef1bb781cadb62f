import { StatusText } from '@velmora/ui/form/status-text';
import { useEffect, useRef } from 'react';

/** A refusal under its field. It scrolls into view, since these forms are taller than their dialogs. */
export function ErrorLine({ words, testId }: { words: string | null | undefined; testId?: string }) {
  const line = useRef<HTMLParagraphElement>(null);
  useEffect(() => {
    if (words) line.current?.scrollIntoView({ block: 'nearest' });
  }, [words]);

  if (!words) return null;
  return (
    <StatusText
      ref={line}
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

import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { StatusText } from '@velmora/ui/form/status-text';
import { Spinner } from '@velmora/ui/status/spinner';
import { useEffect, useRef } from 'react';

export interface MakeButtonProps {
  label: string;
  icon: string;
  isMaking: boolean;
  /** The label while the card generates. */
  waitingWord: string;
  disabled: boolean;
  /** The reason why generating failed or cannot start. */
  error: string | null;
  onMake(): void;
}

/** Starts generating, and shows an error below. */
export function MakeButton({ label, icon, isMaking, waitingWord, disabled, error, onMake }: MakeButtonProps) {
  return (
    <>
      <Button disabled={isMaking || disabled} className="w-full" onClick={() => onMake()}>
        {isMaking ? <Spinner size="3.5" className="border-b-white" /> : <Icon name={icon} />}
        {isMaking ? waitingWord : label}
      </Button>
      {error !== null && <MakeError words={error} />}
    </>
  );
}

/**
 * The button may be at the bottom of the window. If it still has the focus, the message below it is scrolled into view.
 */
function MakeError({ words }: { words: string }) {
  const line = useRef<HTMLParagraphElement>(null);
  useEffect(() => {
    const button = line.current?.previousElementSibling;
    if (button === document.activeElement) line.current?.scrollIntoView({ block: 'nearest' });
  }, [words]);
  return (
    <StatusText
      ref={line}
      role="alert"
      tone="error"
      className="scroll-mb-4 rounded-md bg-danger-wash px-2.5 py-2 wrap-anywhere"
    >
      {words}
    </StatusText>
  );
}

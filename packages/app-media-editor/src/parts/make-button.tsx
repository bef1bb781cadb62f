import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { StatusText } from '@velmora/ui/form/status-text';
import { Spinner } from '@velmora/ui/status/spinner';

export interface MakeButtonProps {
  label: string;
  icon: string;
  isMaking: boolean;
  /** Shown while the card makes. */
  waitingWord: string;
  disabled: boolean;
  /** Why the last make did not come, or what the card lacks for one. */
  error: string | null;
  onMake(): void;
}

/** Starts the make of a card, and says below what went wrong with it. */
export function MakeButton({ label, icon, isMaking, waitingWord, disabled, error, onMake }: MakeButtonProps) {
  return (
    <>
      <Button disabled={isMaking || disabled} className="w-full" onClick={() => onMake()}>
        {isMaking ? <Spinner size="3.5" className="border-b-white" /> : <Icon name={icon} />}
        {isMaking ? waitingWord : label}
      </Button>
      {error !== null && (
        <StatusText role="alert" tone="error" className="rounded-md bg-danger-wash px-2.5 py-2 wrap-anywhere">
          {error}
        </StatusText>
      )}
    </>
  );
}

import { StatusText } from '@velmora/ui/form/status-text';

export interface VerificationMessageProps {
  /** The site's words; none draw nothing. */
  message: string;
  failed: boolean;
}

/** How a send or a check ended. */
export function VerificationMessage({ message, failed }: VerificationMessageProps) {
  if (message === '') return null;
  return (
    <StatusText role="status" tone={failed ? 'error' : 'muted'}>
      {message}
    </StatusText>
  );
}

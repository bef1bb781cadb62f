import { StatusText } from '@velmora/ui/form/status-text';

export interface VerificationMessageProps {
  /** The site's message. If it is empty, nothing is shown. */
  message: string;
  failed: boolean;
}

/** The result of sending or checking a code. */
export function VerificationMessage({ message, failed }: VerificationMessageProps) {
  if (message === '') return null;
  return (
    <StatusText role="status" tone={failed ? 'error' : 'muted'}>
      {message}
    </StatusText>
  );
}

/*
 * Draws a cancel and a start button. While `isDownloading` is true both are disabled, so a running
 * download can't be started twice, and the start button shows a spinner and 「下載中...」 instead of
 * `startLabel`.
 */
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { Spinner } from '@velmora/ui/status/spinner';

export interface DownloadFooterProps {
  startLabel: string;
  isDownloading: boolean;
  onCancel(): void;
  onStart(): void;
}

/** The buttons of both download dialogs. */
export function DownloadFooter({ startLabel, isDownloading, onCancel, onStart }: DownloadFooterProps) {
  // The callbacks are wrapped so that they don't receive the click event.
  return (
    <>
      <Button variant="quiet" disabled={isDownloading} onClick={() => onCancel()}>
        取消
      </Button>
      <Button disabled={isDownloading} onClick={() => onStart()}>
        {isDownloading ? <Spinner size="3.5" tone="quiet" /> : <Icon name="download" />}
        {isDownloading ? '下載中...' : startLabel}
      </Button>
    </>
  );
}

import { Button } from '@velmora/ui/button/button';

export interface AppFailedProps {
  onRetry(): void;
  /** Only offered after a second try has failed too. */
  onReload?(): void;
}

/** Shown instead of an app that threw an error, or whose code could not be loaded. */
export function AppFailed({ onRetry, onReload }: AppFailedProps) {
  return (
    <main
      data-test="app-failed"
      className="flex h-full flex-col items-center justify-center gap-4 p-6 text-center"
    >
      <div role="alert" className="flex flex-col gap-2">
        <h1 className="text-xl font-semibold">這個頁面暫時無法顯示</h1>
        <p className="text-muted">請再試一次，或先使用其他功能。</p>
      </div>
      <div className="flex gap-2">
        <Button onClick={onRetry}>再試一次</Button>
        {onReload && (
          <Button variant="outline" onClick={onReload}>
            重新載入
          </Button>
        )}
      </div>
    </main>
  );
}

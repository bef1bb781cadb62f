import { NEEDS_CONNECTION_WORDS } from '@velmora/core/platform/offline-words';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';

export interface NeedsConnectionProps {
  onRetry(): void;
  /** Without this function, 「登出」 is not offered. */
  onSignOut?(): void | Promise<void>;
}

/** Shown instead of an app that cannot be opened without a connection. */
export function NeedsConnection({ onRetry, onSignOut }: NeedsConnectionProps) {
  const { title, hint, retry } = NEEDS_CONNECTION_WORDS;
  return (
    <main className="flex h-full flex-col items-center justify-center gap-4 p-6 text-center">
      <h1 className="text-xl font-semibold">{title}</h1>
      <p className="text-muted">{hint}</p>
      <Button onClick={onRetry}>{retry}</Button>
      {onSignOut && (
        <Button variant="danger-link" onClick={() => void onSignOut()}>
          登出
          <Icon name="logout" />
        </Button>
      )}
    </main>
  );
}

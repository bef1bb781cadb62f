import { NEEDS_CONNECTION_WORDS } from '@velmora/core/platform/offline-words';
import { Button } from '@velmora/ui/button/button';
import { StartScreen } from './start-screen';

/** Fills the window if the workspace itself cannot be opened without a connection. */
export function NeedsConnectionScreen({ onRetry }: { onRetry(): void }) {
  const { title, hint, retry } = NEEDS_CONNECTION_WORDS;
  return (
    <StartScreen testId="needs-connection-screen" title={title} description={hint}>
      <Button className="w-60" onClick={onRetry}>
        {retry}
      </Button>
    </StartScreen>
  );
}

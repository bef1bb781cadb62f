import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';

/** In the place of a list that could not be read. */
export function ReadFailed({ words, onRetry }: { words: string; onRetry(): void }) {
  return (
    <div className="flex flex-col items-center gap-3 py-12">
      <StatusText tone="error" role="alert">
        {words}
      </StatusText>
      <Button variant="outline" onClick={() => onRetry()}>
        再試一次
      </Button>
    </div>
  );
}

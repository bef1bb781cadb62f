import { cn } from '@velmora/core/look/cn';
import { Button } from '@velmora/ui/button/button';
import { useContext } from 'react';
import { ShellServicesContext } from '../services/shell-services-context';

export const NOT_LOADED_WORDS = { line: '這部分內容沒有載入成功。', reload: '重新載入' };

/**
 * Shown instead of a part whose code could not be loaded. The browser remembers a failed `import()`, so only
 * reloading the page helps. If there is unsaved work, the person is asked first.
 */
export function NotLoaded({ className }: { className?: string }) {
  const services = useContext(ShellServicesContext);
  return (
    <div
      data-test="not-loaded"
      className={cn('flex h-full flex-col items-center justify-center gap-3 p-6 text-center', className)}
    >
      <p role="alert" className="text-muted">
        {NOT_LOADED_WORDS.line}
      </p>
      {services && (
        <Button variant="outline" onClick={() => services.reload()}>
          {NOT_LOADED_WORDS.reload}
        </Button>
      )}
    </div>
  );
}

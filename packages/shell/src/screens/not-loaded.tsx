import { cn } from '@velmora/core/look/cn';
import { Button } from '@velmora/ui/button/button';
import { useContext } from 'react';
import { ShellServicesContext } from '../services/shell-services-context';

export const NOT_LOADED_WORDS = { line: '這部分內容沒有載入成功。', reload: '重新載入' };

/**
 * Stands in the place of a part whose code did not load. The browser remembers a failed `import()`, so only a
 * reload helps. Whatever holds unsaved work objects to the unload, and the person is asked first.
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

import { useSitePages } from '@velmora/hooks/platform/platform-context';
import { Button } from '@velmora/ui/button/button';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import type { ReactNode } from 'react';

export interface ConnectDialogFrameProps {
  title: string;
  /** The label of the link to the other service. */
  go: string;
  /** The address that starts the connection. Null until everything is chosen. */
  start: string | null;
  onClose(): void;
  children: ReactNode;
}

/** A dialog with a link to the service that is to be connected. It sends nothing itself. */
export function ConnectDialogFrame({ title, go, start, onClose, children }: ConnectDialogFrameProps) {
  const sitePages = useSitePages();
  return (
    <ModalShell
      title={title}
      onClose={onClose}
      footer={
        <>
          <Button variant="quiet" onClick={onClose}>
            關閉
          </Button>
          {start === null ? (
            <Button disabled>{go}</Button>
          ) : (
            <Button asChild>
              <a href={sitePages.address(start)}>{go}</a>
            </Button>
          )}
        </>
      }
    >
      <div className="flex flex-col gap-4">{children}</div>
    </ModalShell>
  );
}

import { ReconnectButton } from '@velmora/app-shared/layout/reconnect-button';
import { useDocumentStartup } from '../use-document-startup';
import { EmptyArea } from './empty-area';

/** The main area while no page is shown. It is blank while a page may still open. */
export function DocumentEmptyState({
  online,
  pageSelected = false,
}: {
  online: boolean;
  pageSelected?: boolean;
}) {
  const { connectivity } = useDocumentStartup();
  return (
    <EmptyArea>
      {!online && <ReconnectButton connectivity={connectivity} />}
      {online && !pageSelected && 'Pick a page or make a new one'}
    </EmptyArea>
  );
}

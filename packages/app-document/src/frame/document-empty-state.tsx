import { ReconnectButton } from '@velmora/app-shared/layout/reconnect-button';
import { useDocumentStartup } from '../use-document-startup';
import { EmptyArea } from './empty-area';

/** The main area while no page is drawn. It stays blank for the moment in which a page is, or may be, on its way. */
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

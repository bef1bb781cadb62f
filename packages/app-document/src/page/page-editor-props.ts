import type { PageMode } from '@velmora/core/document/page-mode';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import type { CollabSocket } from '@velmora/core/web/collab/collab-socket';
import type { PresenceMember } from '@velmora/core/web/collab/member-list';
import type { OpenPageBodies } from '@velmora/hooks/document/start/late-page-bodies';
import type { OpenPageEvents } from '@velmora/hooks/document/open-page/open-page-events';
import type { DocumentStores } from '@velmora/hooks/document/start/document-start-state';
import type { PendingRenames } from '@velmora/hooks/document/title/page-title-store';
import type { ReadingPlaces } from './use-reading-place';

export interface PageEditorProps
  extends OpenPageEvents, Pick<DocumentStores, 'tree' | 'openPage' | 'linkQueue' | 'followUps' | 'newPages'> {
  /** The current row from the tree. Its id never changes, because another page has another editor. */
  page: SidebarPageRow;
  currentUser: PresenceMember;
  /** Whether another page is open, and this one only stays mounted until it has the link to that one. */
  isHidden: boolean;
  /** Null for a page that was opened offline, and if the connection failed. */
  socket: CollabSocket | null;
  bodies: OpenPageBodies;
  openedOffline: boolean;
  /** Whether the connection has been lost for so long that the page takes no edits until it is back. */
  isCutOff: boolean;
  onBodyLoaded(): void;
  preferredMode: PageMode;
  onModeChanged(mode: PageMode): void;
  autofocusTitle: boolean;
  renames: PendingRenames;
  readingPlaces: ReadingPlaces;
}

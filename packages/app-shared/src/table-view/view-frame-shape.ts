import { cn } from '@velmora/core/look/cn';
import { APP_LIST_BACKGROUND, APP_MAIN_BACKGROUND } from '@velmora/core/layout/app-backgrounds';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';

/** The frame of a page of views, also while the app's code loads: the page takes over in place. */
export const viewFrameShape = (kind: TableViewKind, mainClass: string) => ({
  storageKey: `${kind}:sidebar`,
  defaultWidth: 224,
  sidebarClass: APP_LIST_BACKGROUND,
  mainClass: cn(APP_MAIN_BACKGROUND, mainClass),
});

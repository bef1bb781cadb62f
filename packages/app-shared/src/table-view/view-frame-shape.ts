import { cn } from '@velmora/core/look/cn';
import { APP_LIST_BACKGROUND, APP_MAIN_BACKGROUND } from '@velmora/core/layout/app-backgrounds';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { VIEW_WORDS } from '@velmora/core/table-view/view-kind-words';

/**
 * The frame of a page of views. It is shown while the app's code loads, and the page then replaces it without a jump.
 */
export const viewFrameShape = (kind: TableViewKind, mainClass: string) => ({
  heading: VIEW_WORDS[kind],
  storageKey: `${kind}:sidebar`,
  defaultWidth: 224,
  sidebarClass: APP_LIST_BACKGROUND,
  mainClass: cn(APP_MAIN_BACKGROUND, mainClass),
});

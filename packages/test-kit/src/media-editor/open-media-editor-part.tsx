import type { MediaEditorTab } from '@velmora/core/media-editor/media-editor-tabs';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import {
  MediaEditorContext,
  type MediaEditorPageStores,
} from '@velmora/hooks/media-editor/frame/media-editor-context';
import { createMediaEditorPage } from '@velmora/hooks/media-editor/frame/media-editor-page';
import { createMediaEditorPageHolder } from '@velmora/hooks/media-editor/frame/page-stores';
import { useMediaEditorFrame } from '@velmora/hooks/media-editor/frame/use-media-editor-frame';
import { useMediaFiles } from '@velmora/hooks/media-file/use-media-files';
import { useWorkspaceServices } from '@velmora/shell/services/workspace-services-context';
import { type ReactElement, useState } from 'react';
import { expect } from 'vitest';
import type {} from '../../../../practice-site/src/features/asset/feature';
import type {} from '../../../../practice-site/src/features/media-editor/feature';
import { openApp, type OpenAppOptions } from '../apps/open-app';

export interface OpenMediaEditorPartOptions extends Omit<OpenAppOptions, 'app'> {
  tab?: MediaEditorTab;
}

/** Draws a part of the media editor in a scrolling element, over real stores whose first reads have ended. */
export async function openMediaEditorPart(
  part: ReactElement,
  { tab = 'image', ...options }: OpenMediaEditorPartOptions = {},
) {
  const openedTabs: MediaEditorTab[] = [];
  const holder = createMediaEditorPageHolder({ withFiles: true });

  function PartHost() {
    const http = useHttpClient();
    const toast = useWorkspaceServices()?.toast ?? null;
    const reader = useMediaFiles();
    const [page] = useState(() =>
      createMediaEditorPage(holder, { http, toast, personId: 'lin', reader }, async (opened, act) => {
        act?.();
        openedTabs.push(opened);
        return true;
      }),
    );
    useMediaEditorFrame(page.stores, tab);
    return (
      <MediaEditorContext value={page}>
        <main className="h-full overflow-y-auto">{part}</main>
      </MediaEditorContext>
    );
  }

  const opened = await openApp({
    seed: ['assets', 'mediaEditor'],
    ...options,
    app: PartHost,
    at: `/media-editor/${tab}`,
  });
  await expect.poll(() => hasRead(holder.held())).toBe(true);
  return { ...opened, stores: holder.held()!, openedTabs };
}

function hasRead(stores: MediaEditorPageStores | null): boolean {
  if (!stores) return false;
  const { frame, assets, favorites, themes } = stores;
  return (
    frame.getState().options.models.length > 0 &&
    [assets, favorites, themes].every((list) => !list.getState().isLoading)
  );
}

/*
 * Runs the opening reads, the video cards and the stores together in a small app, without the real
 * panels. Setting `shown` in the `tab` store plays the person: a tab name mounts a visit or moves
 * within it, and null unmounts it. One holder serves all visits, so `stores`, taken during the
 * first, can still be watched after the person has left. The steps build on each other and must
 * keep their order.
 */
import { assetEndpoints } from '@velmora/core/media-editor/asset/asset-endpoints';
import type { MediaEditorTab } from '@velmora/core/media-editor/media-editor-tabs';
import { themeEndpoints } from '@velmora/core/media-editor/theme/theme-endpoints';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { passTimeUntil } from '@velmora/test-kit/pass-time';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { useStore } from 'zustand';
import { createStore } from 'zustand/vanilla';
import { useHttpClient } from '../../http/http-client-context';
import { useMediaFiles } from '../../media-file/use-media-files';
import { loadAssets } from '../asset/asset-reads';
import { useVideoCardIds } from '../video-workspace/use-video-cards';
import { useVideoCardGenerate, type VideoCardGenerate } from '../video-workspace/use-video-card-generate';
import { MediaEditorContext, useMediaEditor, type MediaEditorContextValue } from './media-editor-context';
import { createMediaEditorPage } from './media-editor-page';
import { createMediaEditorPageHolder } from './page-stores';
import { useMediaEditorFrame } from './use-media-editor-frame';

test('a visit reads what it shows, and a clip is still finished after the person has left', async () => {
  const tab = createStore<{ shown: MediaEditorTab | null }>(() => ({ shown: null }));
  const holder = createMediaEditorPageHolder();
  const said: string[] = [];
  let page!: MediaEditorContextValue;
  let make!: VideoCardGenerate;

  // Each render puts the newest result of the hook into `make`, so the test can press generate and
  // read the progress from outside React.
  function Card({ id }: { id: string }) {
    make = useVideoCardGenerate(id);
    return null;
  }
  function Frame({ shown }: { shown: MediaEditorTab }) {
    const { stores } = useMediaEditor();
    useMediaEditorFrame(stores, shown);
    return useVideoCardIds(stores.videoCards).map((id) => <Card key={id} id={id} />);
  }
  function Visit({ shown }: { shown: MediaEditorTab }) {
    const http = useHttpClient();
    const reader = useMediaFiles();
    // The initializer runs once per mount, so each visit gets its own page value, while the holder
    // returns the same stores.
    const [own] = useState(() =>
      createMediaEditorPage(holder, { http, toast, personId: 'lin', reader }, async () => true),
    );
    page = own;
    return (
      <MediaEditorContext value={own}>
        <Frame shown={shown} />
      </MediaEditorContext>
    );
  }
  const toast = {
    show({ title }: { title: string }) {
      said.push(title);
      return () => {};
    },
  };
  function App() {
    const { shown } = useStore(tab);
    return shown && <Visit shown={shown} />;
  }

  const { site, expectError } = await openApp({ app: App, seed: ['mediaEditor'] });
  const lists = async () => (await site.askedFor(assetEndpoints.list)).length;
  tab.setState({ shown: 'asset' });
  await expect.poll(() => make?.model.id).toBe('practice-film');
  // The first tab is already 'asset', so only the opening read asks for the list. A second request
  // here would mean that the effect for tab changes had also read it.
  await expect.poll(lists).toBe(1);
  const { stores } = page;

  // 新增圖片 restricts the list to pictures.
  tab.setState({ shown: 'editor' });
  await loadAssets(stores, { type: 'image' });
  const pictures = stores.assets.getState().assets.length;
  tab.setState({ shown: 'asset' });
  // The move from 'editor' to 'asset' reads the list without the restriction, so it must grow
  // beyond the pictures alone.
  await expect.poll(() => stores.assets.getState().assets.length).toBeGreaterThan(pictures);

  const card = () => stores.videoCards.getState().cards[0]!;
  stores.videoCards.getState().update(card().id, { localPrompt: '河邊' });
  make.generate();
  await expect.poll(() => make.isGenerating).toBe(true);
  const leave = async () => {
    tab.setState({ shown: null });
    // The cleanup of the frame hook sets `shownTab` to null, which proves that the visit has
    // really ended before the test goes on.
    await expect.poll(() => stores.frame.getState().shownTab).toBeNull();
  };
  await leave();
  // When the person returns while the clip is still being generated, its progress bar runs again.
  tab.setState({ shown: 'video' });
  await passTimeUntil(() => make.progress > 0);
  expect(make.isGenerating).toBe(true);
  await leave();
  // No visit is mounted now, so the card must reach 'success' through the stores alone.
  await passTimeUntil(() => card().status === 'success');
  expect(card().results).toHaveLength(1);

  // If the person has left before the options were read, a failure shows no message.
  await site.disturb({ path: themeEndpoints.readOptions.path, answer: { status: 500 }, times: 1 });
  // Holding the answer makes sure that the request is under way before the person leaves and that
  // it fails only afterwards.
  const held = await site.hold(themeEndpoints.readOptions);
  tab.setState({ shown: 'video' });
  await held.arrived();
  tab.setState({ shown: null });
  await held.release();
  await expectError('Failed to load media options:');
  // `said` is never emptied, so this covers the earlier visits too.
  expect(said).toEqual([]);
});

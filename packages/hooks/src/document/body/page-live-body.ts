import { PAGE_UPDATED } from '@velmora/core/document/page-channel';
import { NO_CHILD_BLOCK_STEPS } from '@velmora/core/document/child-blocks/child-block-steps';
import { liveChildIds } from '@velmora/core/document/child-blocks/queued-block-ids';
import type { LoadedPageBody } from '@velmora/core/document/page-requests';
import { earlyIds } from '@velmora/core/http/early-ids';
import type { Timers } from '@velmora/core/time/timers';
import { createLiveBody, type LiveBody } from '../../live-body/live-body';
import type { BackgroundSender } from '../../live-body/background-sender';
import type { PageLeave } from '../../live-body/page-leave';
import { joinPageChannel } from './page-channel';
import type { PageLiveBodyOptions } from './page-live-body-options';
import { runPageLoadSteps } from './page-load-steps';

export interface PageLiveBodyParts extends PageLiveBodyOptions {
  backgroundSender: BackgroundSender;
  leave?: PageLeave | null;
  /** Stops this live body and creates a new one, which reads the page again. */
  openAgain(): void;
  timers?: Pick<Timers, 'after'>;
}

export type PageLiveBody = Omit<LiveBody, 'join'>;

export const BODY_NOT_LOADED =
  '[document] the page body did not load; it is read again after a wait, or once the connection is back:';

/** Creates the live body of an open page, with the channel, requests, copies and child pages of the page. */
export function createPageLiveBody(options: PageLiveBodyParts): PageLiveBody {
  const { pageId, socket, person, mayEdit, api, body, load } = options;
  const { openedOffline = () => false } = options;
  const isReadOnly = () => load.isLocked() || openedOffline();
  const children = () => load.children ?? NO_CHILD_BLOCK_STEPS;

  /** When another version of the body is shown, it may lack the links to child pages, so these are added again. */
  function aroundReplacement(replace: () => void): void {
    const steps = children();
    const pages = steps.pages();
    const allIds = pages.map(({ id }) => id);
    const childIds = liveChildIds(allIds, pages, earlyIds.currentId(pageId));
    steps.ignoreDuring(() => {
      replace();
      steps.addBlocksFor(childIds);
    });
    steps.syncKnown();
  }

  const live = createLiveBody<LoadedPageBody>({
    ...options,
    queueName: () => `page-body:${pageId}`,
    updatedEvent: PAGE_UPDATED,
    readBody: () => load.body.readBody(),
    aroundReplacement,
    isReadOnly,
    openedOffline,
    sendUpdate: api.sendUpdate,
    claimSeed: api.claimPageSeed,
    socketId: () => socket?.socketId(),
    joinChannel: (writerCaret) => joinPageChannel({ socket, pageId, personId: person.id, writerCaret }),
    source: {
      async load(draw) {
        const loaded = await body.load();
        draw(loaded.updates);
        return loaded;
      },
      readSite: () => body.readSite?.() ?? body.load(),
      follow: body.follow,
      isAwaited: () => earlyIds.isAwaited(pageId),
    },
    async loadNodes() {
      // oxlint-disable-next-line no-restricted-imports -- loaded on first use
      const { pageLinkNode } = await import('@velmora/editor/page-links/page-link-node');
      return [pageLinkNode({ links: options.pageLinks })];
    },
    onLogRead: ({ remap }, afterSending) =>
      runPageLoadSteps({
        pageId: earlyIds.currentId(pageId),
        remap,
        mayWrite: mayEdit() && !isReadOnly(),
        body: load.body,
        children: children(),
        consumeRemap: api.consumeRemap,
        afterSending,
      }),
    onReadFailed(error) {
      console.warn(BODY_NOT_LOADED, pageId, error);
      options.onReadFailed?.(error);
    },
  });

  return {
    ...live,
    async build() {
      live.join();
      await live.build();
    },
    async flush() {
      await earlyIds.whenTried(pageId);
      // A page that the site has refused to create has nothing to read, and nothing can be sent to it.
      if (!earlyIds.isAwaited(pageId)) await live.flush();
    },
  };
}

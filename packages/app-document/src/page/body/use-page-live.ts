/*
 * Runs the live body of one page: it supplies the requests, turns their results into failures that
 * can be shown, and returns functions that stay the same between renders. Edits and cached copies
 * both go through `save`, which records the latest error in a holder. `isRefused` reads that
 * holder later, while the two failure states cause a render. Document changes pass through
 * `onDocChanged` to the live body and the child block steps.
 */
import type { BodyDoc } from '@velmora/core/document/body-doc';
import type { ChildBlockSteps } from '@velmora/core/document/child-blocks/child-block-steps';
import {
  claimPageSeed,
  consumePageRemap,
  savePageContent,
  sendPageUpdate,
} from '@velmora/core/document/page-requests';
import { canEditPage } from '@velmora/core/document/tree/page-rights';
import type { SidebarPageRow } from '@velmora/core/document/tree/page-rows';
import { earlyIds } from '@velmora/core/http/early-ids';
import { isRetryable } from '@velmora/core/http/is-retryable';
import { failureOf } from '@velmora/core/http/request-failures';
import type { EditorBody } from '@velmora/editor/collab/editor-body';
import type { PageOffline } from '@velmora/hooks/document/actions/page-offline';
import { onPageDocChanged, type PageDocChange } from '@velmora/hooks/document/body/on-page-doc-changed';
import type { PageLiveBodyOptions } from '@velmora/hooks/document/body/page-live-body-options';
import type { SaveFailure } from '@velmora/hooks/document/body/save-failure-words';
import { usePageLiveBody } from '@velmora/hooks/document/body/use-page-live-body';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { holdValue } from '@velmora/hooks/shared/hold-value';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useState } from 'react';

export interface PageLiveOptions extends Pick<
  PageLiveBodyOptions,
  | 'connectivity'
  | 'socket'
  | 'person'
  | 'pageLinks'
  | 'body'
  | 'onBodyLoaded'
  | 'onOpensAgain'
  | 'onEditsLost'
> {
  page: SidebarPageRow;
  children: ChildBlockSteps;
  offline: PageOffline;
  editorBody: EditorBody;
  /** Called when the site has refused an edit. The person may have lost the permission since the last Sync Token. */
  onForbidden: () => void;
}

/** Connects the page's live body with the page's requests and the rules for working offline. */
export function usePageLive({
  page,
  children,
  offline,
  editorBody,
  onForbidden,
  ...handedOn
}: PageLiveOptions) {
  const http = useHttpClient();
  const [saveFailure, setSaveFailure] = useState<SaveFailure | null>(null);
  const [readFailure, setReadFailure] = useState<SaveFailure | null>(null);
  // This is a holder and not a state, because `save` must compare with the newest error at once
  // and a change needs no render.
  const [lastError] = useState(() => holdValue<unknown>(null));

  // Edits and cached copies share one last error, so a success of either clears a failure of the
  // other.
  async function save(request: Promise<unknown>): Promise<void> {
    try {
      await request;
      lastError.set(null);
    } catch (error) {
      // The comparison must come before the new error is stored. Only a change to 403 is reported:
      // for the results 403, 403, success, 403, `onForbidden` runs at the first and the fourth.
      if (isForbidden(error) && !isForbidden(lastError.read())) onForbidden();
      lastError.set(error);
      // The error is thrown again so that the caller still sees the failed save and does not take
      // it for a success.
      throw error;
    }
  }

  const { liveBody, parts, attach, presence, writers, bodyLoaded, isUndrawable, buildFailed } =
    usePageLiveBody({
      ...handedOn,
      // The body stays the same when the site gives a new page its id.
      pageId: earlyIds.firstId(page.id),
      mayEdit: () => canEditPage(page),
      api: {
        // Requests use the id in the current row, while `pageId` above keeps the first id so that
        // the body is not replaced.
        sendUpdate: (payload, socketId) => save(sendPageUpdate(http, page.id, payload, socketId)),
        claimPageSeed: () => claimPageSeed(http, page.id),
        consumeRemap: () => consumePageRemap(http, page.id),
      },
      openedOffline: offline.openedOffline,
      saveCachedCopy: offline.unlessOpenedOffline((json: BodyDoc) =>
        save(savePageContent(http, page.id, json)),
      ),
      onSaveError: (error) => setSaveFailure({ error }),
      onSaved: () => setSaveFailure(null),
      onReadFailed: (error) => setReadFailure({ error }),
      load: { isLocked: offline.readOnly, body: editorBody, children },
    });

  // The live body is created after the first render, but the components that use these functions are created during it.
  const newest = useLatest(liveBody);
  // Until the live body exists, `flush` resolves without doing anything and `cachedCopyWaiting`
  // answers false.
  const [calls] = useState(() => ({
    flush: async () => newest.read()?.flush(),
    cachedCopyWaiting: () => newest.read()?.cachedCopyWaiting() ?? false,
    /** Whether the site has refused the last change for good. */
    isRefused: () => lastError.read() !== null && !isRetryable(lastError.read()),
    showRestoredBody: (body: BodyDoc) => newest.read()?.showRestoredBody(body),
  }));

  function onDocChanged(change: PageDocChange): void {
    // A change that arrives before the live body exists is ignored, as there is nothing to compare
    // or store it with.
    const live = newest.read();
    if (live)
      onPageDocChanged(change, {
        isRemoteChange: live.isRemoteChange,
        cachedCopy: live.cachedCopy,
        children,
      });
  }

  return {
    body: { parts, buildFailed, attach, onDocChanged },
    people: { presence, writers },
    bodyLoaded,
    isUndrawable,
    saveFailure,
    readFailure: bodyLoaded ? null : readFailure,
    calls,
  };
}

/**
 * An error without a known failure gives undefined here, which is not 403.
 */
const isForbidden = (error: unknown) => failureOf(error)?.status === 403;

/*
 * Holds at most one question about a row action and carries it through: `ask` opens it, `confirm`
 * sends the request, and success closes it and reloads the list. After a failure the question
 * stays open with the message, so that `confirm` can send the same call again.
 */
import { useQueryClient } from '@tanstack/react-query';
import { useState } from 'react';

import { errorMessage } from '@velmora/core/http/failure-lines';
import type { RowCall } from '@velmora/core/list-table/list-answer';
import { type ListAddress, sendRowCall } from '@velmora/core/list-table/list-requests';
import { LIST_ACT_FAILED } from '@velmora/core/list-table/list-words';

import { lateRefusalOf } from '@velmora/core/settings/settings-words';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { useHttpClient } from '../http/http-client-context';
import { rereadIfUnsure } from '../http/reread-if-unsure';
import { useIsMounted } from '../shared/use-is-mounted';
import { reloadListTable } from './reload-list-table';

interface Question {
  asking: RowCall | null;
  sending: boolean;
  /** Empty if the last request has not failed. */
  failure: string;
}

/** The question before an action is sent to the site. It cannot be closed while the request is running. */
export interface RowActQuestion extends Question {
  ask(call: RowCall): void;
  confirm(): Promise<void>;
  cancel(): void;
}

const CLOSED: Question = { asking: null, sending: false, failure: '' };

export function useRowAct(address: ListAddress): RowActQuestion {
  const http = useHttpClient();
  const cache = useQueryClient();
  const isMounted = useIsMounted();
  const [question, setQuestion] = useState(CLOSED);
  // Serves both `ask` and `cancel`. While a request is running it changes nothing, so the call
  // under way cannot be swapped or hidden. Otherwise it also drops the failure of the last
  // attempt.
  const show = (asking: RowCall | null) => setQuestion((now) => (now.sending ? now : { ...CLOSED, asking }));

  async function confirm(): Promise<void> {
    const { asking, sending } = question;
    if (!asking || sending) return;

    setQuestion({ asking, sending: true, failure: '' });
    try {
      await rereadIfUnsure(cache, sendRowCall(http, asking));
    } catch (error) {
      const failure = errorMessage(error, LIST_ACT_FAILED);
      // After an unmount the question can no longer show the failure, so it is handed to the page
      // together with the question's text.
      if (!isMounted())
        pageUnsavedWork.offerTypedText('', lateRefusalOf(asking.confirm?.question ?? '', failure));
      return setQuestion({ asking, sending: false, failure });
    }
    // Set directly, because `show(null)` would leave a question unchanged while it is still
    // sending.
    setQuestion(CLOSED);
    void reloadListTable(cache, address);
  }

  return { ...question, ask: show, confirm, cancel: () => show(null) };
}

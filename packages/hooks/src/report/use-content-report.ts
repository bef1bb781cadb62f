/*
 * Keeps one report store for as long as the component is mounted and returns its state together
 * with its setters and `submit`. It also tells `useLateRefusal` how to recognise a failed send.
 */
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useLateRefusal } from '../form/use-late-refusal';
import { useLatest } from '../shared/use-latest';
import {
  createContentReport,
  type ContentReport,
  type ContentReportState,
  type SendContentReport,
} from './content-report';

/** The state of an open report form. `title` names it if the report fails after the form was closed. */
export function useContentReport(
  title: string,
  send: SendContentReport,
): ContentReportState & Omit<ContentReport, 'store'> {
  const latestSend = useLatest(send);
  // The store is created once, so it looks up the sender at each submit and not at creation.
  const [{ store, ...acts }] = useState(() => createContentReport((body) => latestSend.read()(body)));
  useLateRefusal({
    form: store,
    isSending: ({ phase }) => phase === 'sending',
    // Words in `done` are an answer, so they give an empty string here, as null does.
    refusalOf: ({ phase, words }) => (phase === 'editing' && words) || '',
    nameOf: () => title,
    tell: (words) => pageUnsavedWork.offerTypedText('', words),
  });
  return { ...useStore(store), ...acts };
}

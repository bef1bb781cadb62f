import { useState } from 'react';
import { useStore } from 'zustand';
import { useLatest } from '../shared/use-latest';
import {
  createContentReport,
  type ContentReport,
  type ContentReportState,
  type SendContentReport,
} from './content-report';

/** The state of an open report form. */
export function useContentReport(send: SendContentReport): ContentReportState & Omit<ContentReport, 'store'> {
  const latestSend = useLatest(send);
  const [{ store, ...acts }] = useState(() => createContentReport((body) => latestSend.read()(body)));
  return { ...useStore(store), ...acts };
}

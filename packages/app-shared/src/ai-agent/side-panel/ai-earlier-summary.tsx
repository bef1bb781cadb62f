/*
 * Shows the summary of the earlier part of a conversation, with a sentence on how far it reaches.
 * The outer component reads it from the store and renders nothing while there is none or
 * `showsEarlierSummary` turns it down.
 */
import {
  EARLIER_SUMMARY_TITLE,
  type EarlierSummary,
  earlierSummaryCoverageSentence,
  showsEarlierSummary,
} from '@velmora/core/ai-agent/conversation/earlier-summary';
import { useEarlierSummary } from '@velmora/hooks/ai-agent/chat/visit/visit-store-hooks';
import { StatusText } from '@velmora/ui/form/status-text';

import { SidePanelSection } from './side-panel-section';

export function AiEarlierSummary() {
  const summary = useEarlierSummary((state) => state.summary);
  return summary && showsEarlierSummary(summary) ? <EarlierSummarySection summary={summary} /> : null;
}

/**
 * The content is rendered as plain text. `whitespace-pre-wrap` keeps its line breaks, and
 * `wrap-anywhere` breaks long words.
 */
function EarlierSummarySection({ summary }: { summary: EarlierSummary }) {
  return (
    <SidePanelSection title={EARLIER_SUMMARY_TITLE} testId="earlier-summary-section">
      <p data-test="earlier-summary-content" className="wrap-anywhere whitespace-pre-wrap">
        {summary.content}
      </p>
      <StatusText size="xs" data-test="earlier-summary-coverage">
        {earlierSummaryCoverageSentence(summary.coveredUntil)}
      </StatusText>
    </SidePanelSection>
  );
}

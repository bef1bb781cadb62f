/*
 * Lays out a side panel card: a title row with an optional count, and a body that is content or a
 * line explaining why there is none. Fold state and drag grip come through `SidePanelPartContext`;
 * without that context the same card has a plain title and an open body. `SectionContent` picks
 * the body in a fixed order: missing connection first, then content, then the read's own state.
 */
import { mapRead, type NoneWords, type Read } from '@velmora/core/async/read';
import { type ReactNode, useContext } from 'react';

import { NEEDS_CONNECTION_TO_VIEW_WORDS } from '@velmora/core/platform/offline-words';
import { SidePanelPartContext } from '@velmora/hooks/ai-agent/chat/side-panel/side-panel-part-context';
import { Card } from '@velmora/ui/card/card';
import { StatusText } from '@velmora/ui/form/status-text';
import { ReadLine } from '@velmora/ui/status/read-line';
import { Spinner } from '@velmora/ui/status/spinner';

import { FoldChevron } from './fold-chevron';

export interface SidePanelSectionProps extends SectionContentProps {
  title: string;
  testId?: string;
  /**
   * Sits beside the heading and not inside it, because the heading may hold the fold button and a
   * button must not contain another control.
   */
  titleAction?: ReactNode;
  /** `above` and `footer` are shown in every state, before and after the content. */
  above?: ReactNode;
  footer?: ReactNode;
}

interface SectionContentProps {
  /** The number of lines. Without it, the section never shows its empty state. */
  count?: Read<number>;
  /**
   * What to say when the loaded count is 0. Without it the children are shown whatever state
   * `count` is in, so they must then handle reading and failure themselves.
   */
  none?: NoneWords;
  /**
   * Takes precedence over `count` and the children, and also hides the number in the title.
   */
  needsConnection?: boolean;
  children?: ReactNode;
}

const TITLE_CLASS = 'flex min-h-10 min-w-0 grow items-center gap-1.5 pl-3';

/** One part of the panel, shown as a card. Inside the panel it can be folded and dragged. */
export function SidePanelSection({
  title,
  testId,
  titleAction,
  above,
  footer,
  ...content
}: SidePanelSectionProps) {
  // Empty outside a provider. Then there is no fold button or grip, and `hidden` is undefined, so
  // the body stays visible.
  const place = useContext(SidePanelPartContext);
  const { count } = content;

  const titleWords = (
    <>
      <span data-test="section-title" className="truncate font-semibold">
        {title}
      </span>
      {count?.state === 'loaded' && !content.needsConnection && (
        <span data-test="section-count" className="text-xs text-muted">
          {count.value}
        </span>
      )}
    </>
  );

  return (
    <Card data-test={testId} className="p-0">
      <div className="flex items-center gap-1 pr-2">
        <h4 className="flex min-w-0 grow">
          {place ? (
            <button
              type="button"
              data-test="section-fold"
              aria-expanded={!place.folded}
              onClick={() => place.setFolded(!place.folded)}
              className={`${TITLE_CLASS} cursor-pointer rounded-xl -outline-offset-2`}
            >
              {titleWords}
              <FoldChevron folded={place.folded} />
            </button>
          ) : (
            <span className={TITLE_CLASS}>{titleWords}</span>
          )}
        </h4>
        {titleAction}
        {place?.grip}
      </div>
      {/* Folded content is hidden and not unmounted, so that it keeps what it has read. */}
      <div data-test="section-body" hidden={place?.folded} className="flex flex-col gap-2 px-3 pb-3">
        {above}
        <SectionContent {...content} />
        {footer}
      </div>
    </Card>
  );
}

/**
 * Chooses what stands between `above` and `footer`. The connection check comes first, so that
 * content read earlier isn't shown while a connection is needed.
 */
function SectionContent({ count, none, needsConnection, children }: SectionContentProps) {
  if (needsConnection) {
    return (
      <StatusText size="xs" data-test="section-needs-connection">
        {NEEDS_CONNECTION_TO_VIEW_WORDS}
      </StatusText>
    );
  }
  // With both `count` and `none` given, a loaded 3 shows the children, while a loaded 0, a running
  // read and a failed read go on to `ReadLine`. `mapRead` turns the loaded 0 into an empty list,
  // which is the form in which `ReadLine` gets its empty case.
  if (!count || !none || (count.state === 'loaded' && count.value > 0)) return children;
  return (
    <ReadLine
      read={mapRead(count, () => [])}
      none={none}
      reading={
        <div role="status" aria-label="載入中" data-test="section-loading" className="flex">
          <Spinner size="4" tone="quiet" />
        </div>
      }
      size="xs"
      data-test="section-empty"
    />
  );
}

/*
 * Draws one page of the knowledge list: its title as a link, its place, its size and a word for
 * its state. All controls that change the list depend on one nullable edit object, so a readonly
 * list shows the same row without grip and remove button. The drag state is shared by the whole
 * list and comes from the parent; each row only reports its own index to it and draws the drop
 * marker.
 */
import { knowledgePlaceTag, knowledgeTitle } from '@velmora/core/ai-agent/settings/knowledge/knowledge-pages';
import type { KnowledgePaneRow } from '@velmora/core/ai-agent/settings/knowledge/knowledge-placement';
import {
  KNOWLEDGE_STATE_WORDS,
  knowledgeSizeWords,
} from '@velmora/core/ai-agent/settings/knowledge/knowledge-words';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { IconButton } from '@velmora/ui/button/icon-button';
import { cn } from '@velmora/core/look/cn';
import { DragGrip } from '@velmora/ui/drag/drag-grip';
import { DropMarker } from '@velmora/ui/drag/drop-marker';
import type { DragList } from '@velmora/ui/drag/use-drag-list';
import { useDragRow } from '@velmora/ui/drag/use-drag-row';
import { StatusText } from '@velmora/ui/form/status-text';
import { Pill } from '@velmora/ui/status/pill';

/**
 * The Record type demands a class for each state, so a new state does not compile until it has one
 * here. The three states in warning colour are those of archived, trashed and not granted pages.
 */
const STATE_CLASS: Record<KnowledgePaneRow['shown'], string> = {
  placed: 'text-ink',
  later: 'text-muted',
  archived: 'text-warning-ink',
  trashed: 'text-warning-ink',
  not_granted: 'text-warning-ink',
};

/**
 * These values are in one object so that a row has either all that it needs for a change or
 * nothing.
 */
interface KnowledgeRowEdit {
  drag: DragList;
  /**
   * Counted from 0 among the drawn rows. It must follow the same order as the ids given to
   * useDragList, or a drop moves another page.
   */
  index: number;
  count: number;
  onRemove: () => void;
}

export interface KnowledgeRowProps {
  row: KnowledgePaneRow;
  onOpen: () => void;
  /** Null if the list may not be changed. */
  edit: KnowledgeRowEdit | null;
}

/**
 * The whole row is the drop target, but a drag starts only at the grip. Without edit both handlers
 * do nothing.
 */
export function KnowledgeRow({ row: { page, shown }, onOpen, edit }: KnowledgeRowProps) {
  // The title is also part of the label of the remove button, so that a screen reader can tell the
  // buttons of different rows apart.
  const title = knowledgeTitle(page);
  return (
    <li
      data-test="knowledge-row"
      data-test-page={page.id}
      onDragOver={(event) => edit?.drag.over(event, edit.index)}
      onDrop={(event) => edit?.drag.drop(event)}
      className="relative flex items-center gap-2 px-2.5 py-1.5"
    >
      {edit && <KnowledgeRowGrip edit={edit} />}
      <div className="min-w-0 flex-1">
        <div className="flex flex-wrap items-center gap-x-1.5">
          <Button variant="link" data-test="knowledge-title" onClick={onOpen} className="max-w-full py-0.5">
            <span className="truncate">{title}</span>
          </Button>
          <Pill data-test="knowledge-place" className="max-w-full truncate">
            {knowledgePlaceTag(page)}
          </Pill>
        </div>
        {page.estimated_tokens !== null && (
          <StatusText size="xs" data-test="knowledge-size">
            {knowledgeSizeWords(page.estimated_tokens)}
          </StatusText>
        )}
      </div>
      <span data-test="knowledge-state" className={cn('shrink-0 text-xs', STATE_CLASS[shown])}>
        {KNOWLEDGE_STATE_WORDS[shown]}
      </span>
      {edit && (
        <IconButton tone="danger" label={`拿掉${title}`} data-test="knowledge-remove" onClick={edit.onRemove}>
          <Icon name="x" />
        </IconButton>
      )}
    </li>
  );
}

/**
 * This is a component of its own because useDragRow is a hook. KnowledgeRow could not call it only
 * when edit is set.
 */
function KnowledgeRowGrip({ edit: { drag, index, count } }: { edit: KnowledgeRowEdit }) {
  // A row marks the gap before itself. The place after the last row has no following row to mark
  // it, so the last one also draws a marker on its lower side. With a count of 3 that is the row
  // with index 2.
  const { dropTarget, dropLast } = useDragRow(drag, index, count);
  return (
    <>
      <DragGrip testId="knowledge-grip" onDragStart={(event) => drag.start(event, index)} />
      {/* Drop markers are in the gap between rows, but there is none here. So this element is smaller by the size
          of such a gap. */}
      <span className="pointer-events-none absolute inset-x-0 inset-y-1.25">
        {dropTarget && <DropMarker axis="y" side="before" />}
        {dropLast && <DropMarker axis="y" side="after" />}
      </span>
    </>
  );
}

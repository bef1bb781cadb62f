/*
 * Shows the ordered pages that an agent uses as knowledge, with a usage meter, drag sorting,
 * removal and a dialog to add more. The outer component reads the choices from the site and mounts
 * the list only when they are loaded. The list then combines that answer with the ids in the draft
 * store. Adding, removing and moving all follow one path: a helper makes a new list of ids, write
 * puts it in the draft, and the rows are derived again from it.
 */
import { useAskThenGo } from '@velmora/app-shared/address/use-ask-then-go';
import type { CustomAgent } from '@velmora/core/ai-agent/settings/agents/custom-agent';
import {
  withKnowledgeAdded,
  withKnowledgeRemoved,
  withKnowledgeRowMoved,
} from '@velmora/core/ai-agent/settings/knowledge/knowledge-list';
import {
  knownFromOffer,
  type KnowledgeChoices,
  type OfferedKnowledgePage,
} from '@velmora/core/ai-agent/settings/knowledge/knowledge-pages';
import {
  knowledgeBarOf,
  knowledgePaneRows,
} from '@velmora/core/ai-agent/settings/knowledge/knowledge-placement';
import {
  ADD_KNOWLEDGE_PAGE,
  KNOWLEDGE_CHOICES_LOAD_FAILED,
  KNOWLEDGE_PANE_NOTE,
  KNOWLEDGE_PANE_TITLE,
  knowledgeLimitWords,
  NO_KNOWLEDGE_YET,
} from '@velmora/core/ai-agent/settings/knowledge/knowledge-words';
import { documentPathOf } from '@velmora/core/document/page-address';
import { readOf, loadedRead, readWhileSearching } from '@velmora/core/async/read';
import {
  useAgentDraft,
  type AgentDraftStore,
} from '@velmora/hooks/ai-agent/settings/agents/agent-draft-store';
import { useAgentKnowledgeChoices } from '@velmora/hooks/ai-agent/settings/agents/use-agent-choices';
import { Button } from '@velmora/ui/button/button';
import { useDragList } from '@velmora/ui/drag/use-drag-list';
import { StatusText } from '@velmora/ui/form/status-text';
import { UsageMeter } from '@velmora/ui/status/meter';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { ReadLine } from '@velmora/ui/status/read-line';
import { FormPaneNote, FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { useState } from 'react';
import { useStore } from 'zustand';
import { KnowledgePicker } from './knowledge-picker';
import { KnowledgeRow } from './knowledge-row';

/**
 * The id selects the choices to load, and the name is needed only for the note in the picker.
 */
export interface AgentKnowledgePaneProps {
  agent: Pick<CustomAgent, 'id' | 'name'>;
  readonly: boolean;
  store: AgentDraftStore;
}

/**
 * The 知識 tab: the pages that the agent uses as reference. Their order decides which ones are completely included in its
 * prompt.
 */
export function AgentKnowledgePane(props: AgentKnowledgePaneProps) {
  // The query is kept beside the converted read, because isFetching also tells of a new request
  // that runs while an earlier answer is still on screen.
  const query = useAgentKnowledgeChoices(props.agent.id);
  const choices = readOf(query, () => KNOWLEDGE_CHOICES_LOAD_FAILED);
  return (
    <div data-test="knowledge-pane" className="space-y-4">
      <div className="space-y-1">
        <FormPaneTitle>{KNOWLEDGE_PANE_TITLE}</FormPaneTitle>
        <FormPaneNote data-test="knowledge-note">{KNOWLEDGE_PANE_NOTE}</FormPaneNote>
      </div>
      <ReadFailed read={choices} data-test="knowledge-error" />
      {choices.state === 'loaded' && (
        <KnowledgeList {...props} choices={choices.value} isReading={query.isFetching} />
      )}
    </div>
  );
}

/**
 * The choices are always loaded here, so no hook below needs a case for missing data. If the
 * parent unmounts this list, an open picker closes with it, because isPicking is local state.
 */
function KnowledgeList({
  agent,
  readonly,
  store,
  choices,
  isReading,
}: AgentKnowledgePaneProps & { choices: KnowledgeChoices; isReading: boolean }) {
  const { picked, budget, most_pages: maxPages } = choices;
  // The draft decides which pages are in the list and in which order. The rows below are only
  // derived from it.
  const ids = useAgentDraft(store, (draft) => draft.knowledge);
  const added = useStore(store, (state) => state.knownPages);
  const earlier = useStore(store, (state) => state.earlierPages);
  const [isPicking, setIsPicking] = useState(false);
  const askThenGo = useAskThenGo();

  // An id has no title or size, so the details are looked up in three sources: pages known
  // earlier, pages described by the current answer, and pages remembered when they were added
  // here.
  const { rows, used } = knowledgePaneRows(ids, [...earlier, ...picked, ...added], budget);
  // The limit counts the ids, not the drawn rows. The comparison is >= because a draft can already
  // be over the limit: with a limit of 10, both 10 and 11 ids count as full.
  const isFull = ids.length >= maxPages;
  const write = (knowledge: readonly string[]) => store.getState().edit({ knowledge });
  // A drag reports positions among the drawn rows, and these need not be positions in ids. If ids
  // is a, b, c and only a and c are drawn, position 1 is c on screen but b in ids. The move
  // therefore gets both lists.
  const drawnIds = rows.map(({ page }) => page.id);
  const drag = useDragList(
    { onDrop: (from, to) => write(withKnowledgeRowMoved(ids, drawnIds, from, to)) },
    drawnIds,
  );

  function add(page: OfferedKnowledgePage): void {
    // The details go into the store before the id goes into the draft, so that the draft never
    // names a new page that the rows cannot describe.
    store.getState().rememberPage(knownFromOffer(page));
    write(withKnowledgeAdded(ids, page.id, maxPages));
  }

  return (
    <>
      <UsageMeter {...knowledgeBarOf(used, budget)} data-test="knowledge-usage" />
      <ReadLine
        // The site describes pages that were added in another window only with the next answer.
        read={isReading ? readWhileSearching(loadedRead(rows)) : loadedRead(rows)}
        none={NO_KNOWLEDGE_YET}
        data-test="knowledge-empty"
      />
      {rows.length > 0 && (
        <ul data-test="knowledge-list" className="divide-y divide-line rounded-lg border border-line">
          {rows.map((row, index) => {
            const { id } = row.page;
            // Removal goes by id and not by index, so an id without a drawn row cannot shift it to
            // the wrong page.
            const onRemove = () => write(withKnowledgeRemoved(ids, id));
            return (
              <KnowledgeRow
                key={id}
                row={row}
                onOpen={() => void askThenGo(documentPathOf({ id }))}
                edit={readonly ? null : { drag, index, count: rows.length, onRemove }}
              />
            );
          })}
        </ul>
      )}
      {!readonly && (
        <div className="flex flex-wrap items-center gap-2">
          <Button
            variant="outline"
            disabled={isFull}
            data-test="knowledge-add-page"
            onClick={() => setIsPicking(true)}
          >
            {ADD_KNOWLEDGE_PAGE}
          </Button>
          {isFull && <StatusText data-test="knowledge-limit">{knowledgeLimitWords(maxPages)}</StatusText>}
        </div>
      )}
      {isPicking && !readonly && (
        <KnowledgePicker
          agent={agent}
          picked={ids}
          maxPages={maxPages}
          onAdd={add}
          onClose={() => setIsPicking(false)}
        />
      )}
    </>
  );
}

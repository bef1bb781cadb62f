/*
 * Searches the pages that can be offered to an agent and hands the chosen ones to the parent. The
 * query, the results and the loading and failure flags are in a search store made for the agent
 * id, while the list of picked ids belongs to the parent. An added page goes up through onAdd and
 * comes back as a longer picked list, which removes its row from the offer. The search itself does
 * not have to run again for that.
 */
import type { CustomAgent } from '@velmora/core/ai-agent/settings/agents/custom-agent';
import {
  knowledgePlaceTag,
  knowledgeTitle,
  offeredNotPicked,
  type OfferedKnowledgePage,
} from '@velmora/core/ai-agent/settings/knowledge/knowledge-pages';
import {
  ADD_KNOWLEDGE_PAGE,
  KNOWLEDGE_OFFER_DONE,
  KNOWLEDGE_OFFER_EMPTY,
  KNOWLEDGE_OFFER_LOAD_FAILED,
  KNOWLEDGE_SEARCH_PLACEHOLDER,
  knowledgeLimitWords,
  knowledgeOfferCappedWords,
  knowledgeOfferNote,
  knowledgeSizeWords,
} from '@velmora/core/ai-agent/settings/knowledge/knowledge-words';
import { failedRead, heldRows } from '@velmora/core/async/read';
import { useKnowledgeOfferSearch } from '@velmora/hooks/ai-agent/settings/use-knowledge-offer-search';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { Pill } from '@velmora/ui/status/pill';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { ReadLine } from '@velmora/ui/status/read-line';
import { useLayoutEffect, useRef } from 'react';
import { useStore } from 'zustand';

export interface KnowledgePickerProps {
  agent: Pick<CustomAgent, 'id' | 'name'>;
  /**
   * The ids of the draft, so a page added a moment ago already counts although it is not saved.
   */
  picked: readonly string[];
  maxPages: number;
  /**
   * Gets the whole page and not just its id, because the parent keeps the details to draw the new
   * row.
   */
  onAdd: (page: OfferedKnowledgePage) => void;
  onClose: () => void;
}

/** The dialog 加入文檔. It searches the pages that the agent may read, and stays open so that several can be added. */
export function KnowledgePicker({ agent, picked, maxPages, onAdd, onClose }: KnowledgePickerProps) {
  const store = useKnowledgeOfferSearch(agent.id);
  // Without a selector this follows the whole search state, so each change in the store draws the
  // dialog again.
  const search = useStore(store);
  const searchBox = useRef<HTMLInputElement>(null);
  // This runs before the first paint, which would otherwise say that there is no page.
  useLayoutEffect(() => store.getState().listNow(), [store]);

  // The filter runs on each render against the current list. With the results a, b, c and b
  // picked, the rows are a and c.
  const pages = offeredNotPicked(search.pages, picked);
  // At the limit the dialog stays open. It shows a warning and disables the add buttons, while the
  // search can still be used.
  const isFull = picked.length >= maxPages;

  function add(page: OfferedKnowledgePage): void {
    // After this call the parent changes picked, and the row with the pressed button leaves the
    // list on the next render. preventScroll keeps the scroll position, so that a person who adds
    // several pages does not lose the place in a long list.
    onAdd(page);
    // The pressed button is removed with its row, so the search input gets the focus.
    searchBox.current?.focus({ preventScroll: true });
  }

  // The rows are drawn whether or not the last search failed. Only the line below them changes
  // between the error, which offers listNow again, and the text for a search that is running or
  // found nothing.
  return (
    <ModalShell
      title={ADD_KNOWLEDGE_PAGE}
      closesOnBackdrop
      onClose={onClose}
      footer={
        <Button variant="quiet" data-test="knowledge-picker-done" onClick={onClose}>
          {KNOWLEDGE_OFFER_DONE}
        </Button>
      }
    >
      <div data-test="knowledge-picker" className="min-h-72 space-y-3">
        <StatusText data-test="knowledge-picker-note">{knowledgeOfferNote(agent.name)}</StatusText>
        <TextInput
          ref={searchBox}
          type="search"
          aria-label={KNOWLEDGE_SEARCH_PLACEHOLDER}
          placeholder={KNOWLEDGE_SEARCH_PLACEHOLDER}
          data-test="knowledge-search"
          value={search.query}
          onChange={(value) => search.type(String(value))}
        />
        {isFull && (
          <StatusText tone="warning" data-test="knowledge-picker-limit">
            {knowledgeLimitWords(maxPages)}
          </StatusText>
        )}
        <ul className="divide-y divide-line empty:hidden">
          {pages.map((page) => (
            <OfferedRow key={page.id} page={page} disabled={isFull} onAdd={() => add(page)} />
          ))}
        </ul>
        {search.failed ? (
          <ReadFailed
            read={failedRead(KNOWLEDGE_OFFER_LOAD_FAILED, search.listNow)}
            data-test="knowledge-offer-error"
          />
        ) : (
          <ReadLine
            read={heldRows(pages, !search.loading)}
            none={KNOWLEDGE_OFFER_EMPTY}
            data-test="knowledge-offer-empty"
          />
        )}
        {search.capped && (
          <StatusText size="xs" data-test="knowledge-offer-capped">
            {knowledgeOfferCappedWords(search.cap)}
          </StatusText>
        )}
      </div>
    </ModalShell>
  );
}

/**
 * A row of the offer. When the list is full the row stays visible and only its button is disabled.
 */
function OfferedRow({
  page,
  disabled,
  onAdd,
}: {
  /**
   * A page whose estimated_tokens is null gets no size line. The test is against null, so a size
   * of 0 is still shown.
   */
  page: OfferedKnowledgePage;
  disabled: boolean;
  /**
   * Already bound to this page by the dialog, so it takes no argument.
   */
  onAdd: () => void;
}) {
  return (
    <li data-test="knowledge-offer-row" data-test-page={page.id} className="flex items-center gap-3 py-2">
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-1.5">
          <span className="truncate">{knowledgeTitle(page)}</span>
          <Pill className="max-w-1/2 truncate">{knowledgePlaceTag(page)}</Pill>
        </div>
        {page.estimated_tokens !== null && (
          <StatusText size="xs">{knowledgeSizeWords(page.estimated_tokens)}</StatusText>
        )}
      </div>
      <Button variant="outline" size="toolbar" disabled={disabled} data-test="knowledge-add" onClick={onAdd}>
        加入
      </Button>
    </li>
  );
}

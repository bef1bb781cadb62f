/*
 * Shows the template behind a settings row in a card and connects that card to the form around it.
 * A rating goes to `putRating` with the query client and the row's id. A sync runs through
 * `useTemplateSync`, which gets a request bound to the same id and `onSynced` as the receiver. The
 * draft store is only read here, to word the question.
 */
import { useQueryClient, type QueryClient, type QueryKey } from '@tanstack/react-query';
import { TemplateSourceCard } from '@velmora/app-shared/template/template-source-card';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { RatingAnswer, TemplateSource } from '@velmora/core/template/template-records';
import { templateSyncQuestion } from '@velmora/core/template/template-sync';
import type { RowDraftStore } from '@velmora/hooks/form/row-draft';
import { useTemplateSync } from '@velmora/hooks/template/use-template-sync';
import { useStore } from 'zustand';

export interface RowTemplateSourceProps<Row, Boxes> {
  row: Row;
  store: RowDraftStore<Row, Boxes>;
  readonly: boolean;
  /** The cache key of the templates of this kind. */
  cardsKey: QueryKey;
  /** Says what a sync replaces. */
  question: string;
  sync(http: HttpClient, id: string): Promise<Row>;
  putRating(client: QueryClient, id: string, rating: RatingAnswer): void;
  onSynced(row: Row): void;
}

/** Names the template from which an agent or a skill was created, if any. */
export function RowTemplateSource<Row extends { id: string; template_source: TemplateSource | null }, Boxes>({
  row,
  store,
  readonly,
  cardsKey,
  question,
  sync,
  putRating,
  onSynced,
}: RowTemplateSourceProps<Row, Boxes>) {
  const client = useQueryClient();
  const view = useTemplateSync((http) => sync(http, row.id), onSynced);
  // While no question is open, `view.asking` decides the result, so typing in the form does not
  // render this card again.
  const unsaved = useStore(store, (state) => view.asking && state.isUnsaved(readonly));
  // Hooks must run in every render, so this return has to stay below them.
  if (!row.template_source) return null;
  return (
    <TemplateSourceCard
      source={row.template_source}
      cardsKey={cardsKey}
      onRated={(rating) => putRating(client, row.id, rating)}
      sync={readonly ? null : { view, question: templateSyncQuestion(question, unsaved) }}
    />
  );
}

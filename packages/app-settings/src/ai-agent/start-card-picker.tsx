import type { QueryKey } from '@tanstack/react-query';
import { TemplateCard } from '@velmora/app-shared/template/template-card';
import { TemplateCardPicker } from '@velmora/app-shared/template/template-card-picker';
import { useTemplateCardActions } from '@velmora/app-shared/template/use-template-card-actions';
import { BLANK_CARD_NAME } from '@velmora/core/ai-agent/settings/lists/list-words';
import type { HttpClient } from '@velmora/core/http/http-client';
import { type Read } from '@velmora/core/async/read';
import type { ReportAnswer, ReportBody } from '@velmora/core/report/report-requests';
import type { SharedTemplateCard } from '@velmora/core/template/template-records';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { Label } from '@velmora/ui/form/label';
import { useState } from 'react';

export interface StartCardPickerProps<Card extends SharedTemplateCard> {
  question: string;
  blankNote: string;
  testPrefix: string;
  templates: Read<readonly Card[]>;
  cardsKey: QueryKey;
  /** Null if the blank card is picked. */
  pickedId: string | null;
  titleOf?(card: Card): string;
  report(http: HttpClient, id: string, body: ReportBody): Promise<ReportAnswer>;
  onPick(card: Card): void;
  onPickBlank(): void;
}

/** Chooses how a new agent or skill starts: with the blank card, or with a shared template. */
export function StartCardPicker<Card extends SharedTemplateCard>({
  question,
  blankNote,
  templates,
  report,
  onPick,
  onPickBlank,
  ...picker
}: StartCardPickerProps<Card>) {
  const { pickedId, testPrefix } = picker;
  const http = useHttpClient();
  // This is stored here, because the cards of a blocked person are removed from the list, which then no longer tells
  // who owned the picked one.
  const [pickedOwnerId, setPickedOwnerId] = useState<string>();
  const actions = useTemplateCardActions(
    (blockedId) => blockedId === pickedOwnerId && onPickBlank(),
    (id, body) => report(http, id, body),
  );

  return (
    <>
      <Label label={question}>
        <TemplateCardPicker
          {...picker}
          cards={templates}
          onPick={(card) => {
            setPickedOwnerId(card.owner_id);
            onPick(card);
          }}
          menuRowsOf={actions.rowsOf}
          leading={
            <TemplateCard
              picked={pickedId === null}
              title={BLANK_CARD_NAME}
              testPrefix={testPrefix}
              data-test={`${testPrefix}-blank-card`}
              onPick={onPickBlank}
            >
              {blankNote}
            </TemplateCard>
          }
        />
      </Label>
      {actions.dialogs}
    </>
  );
}

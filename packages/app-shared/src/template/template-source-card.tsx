/*
 * Shows the template an item came from, with a rating and a sync where these apply. The `source`
 * record decides most of the view: while it is shared, the card has the owner, the numbers and the
 * description, and otherwise just the name and a line saying that sharing has stopped. The rating
 * comes from `useTemplateRating`, which also supplies numbers that are laid over those of the
 * record. A sync takes two steps on the same `view`: the button calls `ask`, and the dialog calls
 * `confirm`.
 */
import { cn } from '@velmora/core/look/cn';
import type { TemplateSource } from '@velmora/core/template/template-records';
import { templateSyncState } from '@velmora/core/template/template-sync';
import {
  TEMPLATE_SOURCE_LABEL,
  TEMPLATE_STOPPED_SHARING,
  templateNumbersLine,
  templateOwnerWord,
} from '@velmora/core/template/template-words';
import { useTemplateRating, type TemplateRatingOptions } from '@velmora/hooks/template/use-template-rating';
import type { TemplateSyncView } from '@velmora/hooks/template/use-template-sync';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { TemplateCardWords } from './template-card-words';
import { TemplateRatingButtons } from './template-rating-buttons';

const TEST_PREFIX = 'template-source';

export interface TemplateSourceCardProps extends TemplateRatingOptions {
  source: TemplateSource;
  /** Given only if the person may save the item and its kind can be synced. */
  sync?: { view: TemplateSyncView; question: string } | null;
}

/** Names the template from which an item such as an agent or a view was created, at the top of the item's settings. */
export function TemplateSourceCard({ source, cardsKey, onRated, sync }: TemplateSourceCardProps) {
  const { myRating, numbers, press, error } = useTemplateRating(source, { cardsKey, onRated });
  const isShared = source.is_shared;
  // `may_rate` must be exactly true, so a missing value hides the rating buttons, and so does a
  // template that is no longer shared.
  const mayRate = isShared && source.may_rate === true;
  // With 'none' there is no sync button, with 'synced' it is disabled and reads 已同步, and in other
  // states it can be pressed unless a sync is being sent.
  const syncState = templateSyncState(source, Boolean(sync));

  // The order in `{ ...source, ...numbers }` matters: fields of `numbers` win, so a changed rating
  // can show without a new `source`. The dialog does not depend on `syncState`, so `asking` alone
  // opens and closes it.
  return (
    <div data-test={TEST_PREFIX} className="flex flex-col gap-1.5">
      <div className="flex items-end justify-between gap-2">
        <span data-test="template-source-label" className="text-sm">
          {TEMPLATE_SOURCE_LABEL}
        </span>
        {sync && syncState !== 'none' && (
          <Button
            variant="outline"
            size="toolbar"
            disabled={syncState === 'synced' || sync.view.sending}
            data-test="template-source-sync"
            onClick={() => sync.view.ask()}
          >
            {syncState === 'synced' ? '已同步' : '同步'}
          </Button>
        )}
      </div>
      <div className={cn('relative rounded-xl border border-line p-3', mayRate && 'pb-10')}>
        <TemplateCardWords
          title={source.name}
          owner={isShared ? templateOwnerWord(source) : null}
          numbers={isShared ? templateNumbersLine({ ...source, ...numbers }) : null}
          testPrefix={TEST_PREFIX}
        >
          {isShared ? source.description : TEMPLATE_STOPPED_SHARING}
        </TemplateCardWords>
        {mayRate && (
          <div className="absolute right-1.5 bottom-1.5">
            <TemplateRatingButtons
              rating={myRating}
              onPress={(pressed) => void press(pressed)}
              testPrefix={TEST_PREFIX}
            />
          </div>
        )}
      </div>
      {error && (
        <StatusText tone="error" size="xs" role="alert">
          {error}
        </StatusText>
      )}
      {sync && (
        <ConfirmDialog
          open={sync.view.asking}
          title="同步範本內容"
          message={sync.question}
          confirmLabel="同步"
          busy={sync.view.sending}
          error={sync.view.error}
          onConfirm={() => void sync.view.confirm()}
          onCancel={sync.view.cancel}
          testId="template-sync-question"
          confirmTestId="template-sync-confirm"
        />
      )}
    </div>
  );
}

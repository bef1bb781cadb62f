import { errorMessage } from '../../http/failure-lines';
import { PRIVATE_PLACE } from '../../permission/permission-answer';
import type { ViewTemplateCard, ViewTemplateStart } from '../view-endpoints';

/** The values of the dialog 從範本建立. */
export interface ViewTemplateStartDraft {
  /** As typed, with spaces. */
  name: string;
  place: string;
  templateId: string | null;
}

export const EMPTY_VIEW_TEMPLATE_START: ViewTemplateStartDraft = {
  name: '',
  place: PRIVATE_PLACE,
  templateId: null,
};

export const withNameTyped = (draft: ViewTemplateStartDraft, name: string): ViewTemplateStartDraft => ({
  ...draft,
  name,
});

export const withPlacePicked = (draft: ViewTemplateStartDraft, place: string): ViewTemplateStartDraft => ({
  ...draft,
  place,
});

/** A template's name is only filled into an empty box, so a typed name is never overwritten. */
export const withTemplatePicked = (
  draft: ViewTemplateStartDraft,
  card: { id: string; name: string },
): ViewTemplateStartDraft => ({
  ...draft,
  templateId: card.id,
  name: draft.name.trim() === '' ? card.name : draft.name,
});

export const withTemplateUnpicked = (draft: ViewTemplateStartDraft): ViewTemplateStartDraft => ({
  ...draft,
  templateId: null,
});

export const mayStartFromTemplate = (draft: ViewTemplateStartDraft): boolean =>
  viewTemplateStartPayload(draft) !== null;

/** Null if something is missing. */
export function viewTemplateStartPayload({
  name,
  place,
  templateId,
}: ViewTemplateStartDraft): ViewTemplateStart | null {
  if (name.trim() === '' || templateId === null) return null;
  return { name: name.trim(), place, shared_template_id: templateId };
}

export const viewTemplateStartErrorLine = (failure: unknown): string =>
  errorMessage(failure, '無法建立，請再試一次。', '連線中斷，不確定有沒有建立。請先看看清單裡有沒有。');

/** The highest number of field names on the card of a template. */
const NAMED_FIELDS = 8;

/** The line on the card of a template that lists the fields of its table. */
export function templateFieldsLine({ field_names: names }: Pick<ViewTemplateCard, 'field_names'>): string {
  if (names.length === 0) return '只有標題和內容';
  const named = names.slice(0, NAMED_FIELDS).join('、');
  return names.length > NAMED_FIELDS ? `${named}等 ${names.length} 個欄位` : named;
}

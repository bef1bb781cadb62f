import { errorMessage } from '../../http/failure-lines';
import { PRIVATE_PLACE } from '../../permission/permission-answer';
import type { ViewTemplateCard, ViewTemplateStart } from '../view-endpoints';

/** What the box 從範本建立 holds. */
export interface ViewTemplateStartDraft {
  /** As typed. */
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

/** A card only lends its name to an empty box: a typed name is never overwritten. */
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
  viewTemplateStartPayload(draft, '') !== null;

/**
 * Null while something is missing. `openingKey` is one for each opening of the box. After a lost response the site
 * knows by it that the same template is started again.
 */
export function viewTemplateStartPayload(
  { name, place, templateId }: ViewTemplateStartDraft,
  openingKey: string,
): ViewTemplateStart | null {
  if (name.trim() === '' || templateId === null) return null;
  return {
    name: name.trim(),
    place,
    shared_template_id: templateId,
    client_key: `${openingKey}:${templateId}`,
  };
}

export const viewTemplateStartErrorLine = (failure: unknown): string =>
  errorMessage(failure, '無法建立，請再試一次。', '連線中斷，不確定有沒有建立。再按一次也不會建立兩次。');

/** A card names no more fields than these. */
const NAMED_FIELDS = 8;

/** What a template's card says of its table. */
export function templateFieldsLine({ field_names: names }: Pick<ViewTemplateCard, 'field_names'>): string {
  if (names.length === 0) return '只有標題和內容';
  const named = names.slice(0, NAMED_FIELDS).join('、');
  return names.length > NAMED_FIELDS ? `${named}等 ${names.length} 個欄位` : named;
}

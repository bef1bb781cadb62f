import type { SharedTemplateCard, TemplateNumbers } from './template-records';

export const TEMPLATE_SWITCH_LABEL = '作為範本分享';
export const TEMPLATE_SEARCH_LABEL = '搜尋範本';
export const TEMPLATE_SOURCE_LABEL = '範本來源';
export const TEMPLATE_STOPPED_SHARING = '已停止分享';
export const TEMPLATES_LOADING = '載入中…';
export const TEMPLATES_LOAD_FAILED = '載入範本失敗';
export const TEMPLATE_NUMBERS_SEPARATOR = ' · ';
export const GOOD_RATING_LABEL = '好評';
export const BAD_RATING_LABEL = '差評';
export const RATING_FAILED = '評價沒有送出，請再試一次。';

// oxlint-disable-next-line velmora/none-words-need-read -- only shown for a template that was read
const goodRatingRateWords = (rate: number | null) => (rate === null ? '尚無評價' : `好評率 ${rate}%`);
const adoptionCountWords = (count: number) => `採用 ${count} 次`;
const templateUpdatedWords = (day: string) => `更新於 ${day}`;

export const templateOwnerWord = ({
  owner_code,
  owner_name,
}: Pick<SharedTemplateCard, 'owner_code' | 'owner_name'>) => owner_code || owner_name;

/** The line with numbers that other people see on the card of a template. */
export function templateNumbersLine({
  good_rating_rate = null,
  adoption_count,
  template_updated_on,
}: Pick<SharedTemplateCard, 'good_rating_rate' | 'adoption_count' | 'template_updated_on'>): string | null {
  if (adoption_count === undefined || template_updated_on === undefined) return null;
  return [
    goodRatingRateWords(good_rating_rate),
    adoptionCountWords(adoption_count),
    templateUpdatedWords(template_updated_on),
  ].join(TEMPLATE_NUMBERS_SEPARATOR);
}

/** The line with numbers that the owner of a template sees. */
export const templateNumbersWords = (numbers: TemplateNumbers): string =>
  [
    adoptionCountWords(numbers.adoption_count),
    `${GOOD_RATING_LABEL} ${numbers.good_rating_count}`,
    `${BAD_RATING_LABEL} ${numbers.bad_rating_count}`,
    goodRatingRateWords(numbers.good_rating_rate),
  ].join(TEMPLATE_NUMBERS_SEPARATOR);

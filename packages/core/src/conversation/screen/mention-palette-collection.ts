/*
 * Turns the mention candidates of a group into the menu for `@`, where the search looks at the
 * bare name and the inserted text carries the `@`.
 */
import type { MessageMention } from '../message';
import type { PaletteCollection } from '../palette-collection';
import { mentionLookupOf } from './mention-candidates';
import { noneWords } from '../../async/read';

/** The menu that `@` opens in a group's send box. */
export function mentionPaletteCollection(
  candidates: readonly MessageMention[],
): PaletteCollection<MessageMention> {
  return {
    trigger: '@',
    items: candidates,
    insertOf: ({ name }) => `@${name}`,
    lookupOf: mentionLookupOf,
    labelOf: ({ name }) => name,
    // Only workflows get a detail, so a person's entry has an empty one.
    detailOf: ({ kind }) => (kind === 'workflow' ? '工作流' : ''),
    noMatch: noneWords('找不到符合的成員'),
  };
}

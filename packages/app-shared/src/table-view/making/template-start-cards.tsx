/*
 * Fits the general card picker to the templates of one kind of view, by giving it the line of each
 * card, the cache key of the cards and the words for an empty list. It also passes a new rating on
 * to the cached views.
 */
import { TEMPLATE_START_WORDS } from '@velmora/core/table-view/making/making-words';
import { templateFieldsLine } from '@velmora/core/table-view/making/template-start';
import type { ViewTemplateCard } from '@velmora/core/table-view/view-endpoints';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { VIEW_WORDS } from '@velmora/core/table-view/view-kind-words';
import { putViewTemplateRating, viewTemplatesKey } from '@velmora/hooks/table-view/view-list';
import { useQueryClient } from '@tanstack/react-query';
import { TemplateCardPicker, type TemplateCardPickerProps } from '../../template/template-card-picker';

/**
 * The picking itself stays with the caller: these props go through to the picker untouched.
 */
export interface TemplateStartCardsProps extends Pick<
  TemplateCardPickerProps<ViewTemplateCard>,
  'cards' | 'pickedId' | 'menuRowsOf' | 'onPick'
> {
  kind: TableViewKind;
}

/** The templates for a kind of view. */
export function TemplateStartCards({ kind, ...picker }: TemplateStartCardsProps) {
  const client = useQueryClient();
  return (
    <TemplateCardPicker
      {...picker}
      testPrefix="template-start"
      lineOf={templateFieldsLine}
      cardsKey={viewTemplatesKey(kind)}
      // Views that were created from the template show the same rating.
      onRated={({ listing_id: listingId }, rating) => {
        // Views are matched by the listing id of the template. A card without one has nothing to
        // match, so no view is updated.
        if (listingId) putViewTemplateRating(client, kind, listingId, rating);
      }}
      noCardsLine={TEMPLATE_START_WORDS.noTemplates(VIEW_WORDS[kind])}
    />
  );
}

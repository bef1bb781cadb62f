/*
 * Puts the Default Values of a view into the dialog of a new row. `seed` can be called repeatedly,
 * but acts only the first time that the row is a draft and its table is known. A text for a body
 * that is not drawn yet is held back until `bodyDrawn` reports the body.
 */
import {
  draftSeedsOf,
  type DraftCalendarSeed,
  type DraftOverride,
} from '@velmora/core/custom-data/draft/draft-seeds';
import type { PersonValue } from '@velmora/core/custom-table/field/person-value';
import type { FieldLayoutToken } from '@velmora/core/custom-table/field-layout/field-layout';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { TableView } from '@velmora/core/table-view/table-view';

export interface DraftSeedOptions {
  isDraft(): boolean;
  table(): Pick<CustomTable, 'fields'> | null;
  fieldLayout(): TableView['field_layout'];
  editsCard(token: FieldLayoutToken): boolean;
  person: PersonValue;
  now(): Date;
  seedField(fieldId: number, value: unknown): void;
  seedTitle(title: string): void;
  seedBody(text: string): void;
  drawsBody(): boolean;
  calendar?(): DraftCalendarSeed | null;
  overrides?(): readonly DraftOverride[];
}

export interface DraftSeed {
  seed(): void;
  bodyDrawn(drawn: boolean): void;
}

/** Fills a new row with the Default Values of the view, once. The row is not created only for them. */
export function createDraftSeed(options: DraftSeedOptions): DraftSeed {
  let isSeeded = false;
  /** The Default Value of 內容, while the dialog shows no body. */
  let heldBody: string | null = null;

  return {
    seed() {
      const table = options.table();
      // A call without a table leaves `isSeeded` false, so a later call can still seed.
      if (isSeeded || !options.isDraft() || !table) return;
      // Set before the callbacks run, so that a call to `seed` from within them does nothing.
      isSeeded = true;
      const seeds = draftSeedsOf({
        table,
        fieldLayout: options.fieldLayout(),
        person: options.person,
        now: options.now(),
        calendar: options.calendar?.() ?? null,
        overrides: options.overrides?.() ?? [],
        editsCard: options.editsCard,
      });
      for (const [fieldId, value] of seeds.fields) options.seedField(fieldId, value);
      if (seeds.title !== null) options.seedTitle(seeds.title);
      if (seeds.body === null) return;
      if (options.drawsBody()) options.seedBody(seeds.body);
      else heldBody = seeds.body;
    },

    bodyDrawn(drawn) {
      // The held text is seeded at most once: after true, false, true only the first true seeds
      // it. If the row stops being a draft first, the text is dropped unused.
      if (heldBody !== null && drawn && options.isDraft()) options.seedBody(heldBody);
      if (drawn || !options.isDraft()) heldBody = null;
    },
  };
}

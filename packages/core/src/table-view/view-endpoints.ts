import * as v from 'valibot';
import { clientKeyEntry } from '../http/client-key';
import { placeProjectShape, customTableShape } from '../custom-table/table/custom-table';
import { fieldLayoutEntryShape } from '../custom-table/field-layout/field-layout';
import { endpoint, rowsOf } from '../http/endpoint';
import { permissionFieldsShape } from '../permission/permission-answer';
import { sharedTemplateCardShape } from '../template/template-records';
import { shareEndpointsUnder } from '../sharing/share-endpoints';
import { TABLE_VIEW_SHAPES, type TableView } from './table-view';
import { VIEW_LIST_PATHS, type TableViewKind } from './view-list-paths';

const idOrNull = v.nullable(v.number());
const tokens = v.array(v.string());
const {
  grants: { wrapped: grants },
  changed_grants: { wrapped: changedGrants },
} = permissionFieldsShape.entries;

/** Only what changed is sent. The site saves all of it or nothing. */
const viewBodyShape = v.partial(
  v.object({
    name: v.string(),
    /** What changed of the view's Source Table. */
    table: v.record(v.string(), v.unknown()),
    /** Entries that are not sent stay where they are. */
    field_layout: v.array(fieldLayoutEntryShape),
    /** The sent entries that are written. Of the others only the place is. Absent, all are written. */
    field_layout_changed: tokens,
    /** By card token; null for a card that follows the view again. */
    field_grants: v.record(v.string(), v.nullable(grants)),
    /** By field id and the choice's id. */
    option_grants: v.record(v.string(), v.record(v.string(), v.nullable(grants))),
    /**
     * By card token, or by `optionKeyOf` of a choice: the grantees whose rows are written. The site keeps the others of
     * the list as it holds them. A list that is not named here is written whole.
     */
    changed_field_grants: v.record(v.string(), changedGrants),
    owner_id: v.string(),
    grants,
    changed_grants: changedGrants,
    shared_as_template: v.boolean(),

    // A picked field is named by its place while the body also carries the list that holds it.
    board_title_picks: tokens,
    board_color_field_id: idOrNull,
    board_color_field_index: idOrNull,
    calendar_title_picks: tokens,
    calendar_field_id: idOrNull,
    calendar_field_index: idOrNull,
    calendar_color_field_id: idOrNull,
    calendar_color_field_index: idOrNull,

    column_order: tokens,
    hidden_columns: tokens,
    /** The columns that the save hides or shows. Of the others the site keeps what it holds. Absent, all are written. */
    hidden_columns_changed: tokens,
  }),
);
export type ViewBody = v.InferOutput<typeof viewBodyShape>;

/** A view that is asked for again with the same key, since the response was lost, is not made twice. */
const viewMakeBodyShape = v.object({
  ...viewBodyShape.entries,
  custom_table_id: v.optional(v.string()),
  ...clientKeyEntry,
  /** In place of `custom_table_id`: the table that is made with the view. */
  new_table: v.optional(v.record(v.string(), v.unknown())),
});
export type ViewMakeBody = v.InferOutput<typeof viewMakeBodyShape>;

const viewTemplateCardShape = v.object({
  ...sharedTemplateCardShape.entries,
  /** The names of the fields that its table has. */
  field_names: v.fallback(v.array(v.string()), () => []),
});
export type ViewTemplateCard = v.InferOutput<typeof viewTemplateCardShape>;

const viewTemplateStartShape = v.object({
  name: v.string(),
  place: v.string(),
  shared_template_id: v.string(),
  ...clientKeyEntry,
});
/** A new view, with a new table, from a shared template. */
export type ViewTemplateStart = v.InferOutput<typeof viewTemplateStartShape>;

/** One column setting of a dataset, which is saved as it is changed. */
const columnsChangeShape = v.partial(
  v.object({
    column_order: tokens,
    freeze_point: v.nullable(v.string()),
    column_wrap: v.object({ column: v.string(), on: v.boolean() }),
    column_statistic: v.object({ column: v.string(), kind: v.nullable(v.string()) }),
  }),
);
export type ViewColumnsChange = v.InferOutput<typeof columnsChangeShape>;

const publishImpactShape = v.object({ people: v.number(), inheriting_rows: v.number() });
export type ViewPublishImpact = v.InferOutput<typeof publishImpactShape>;

function viewEndpointsOf<const Kind extends TableViewKind>(kind: Kind) {
  const base = VIEW_LIST_PATHS[kind];
  const one = `${base}/:id` as const;
  const view = TABLE_VIEW_SHAPES[kind] as unknown as v.GenericSchema<unknown, TableView<Kind>>;
  const saved = v.object({ view, table: customTableShape });

  return {
    list: endpoint({
      method: 'GET',
      path: base,
      answer: v.object({
        data: rowsOf(view),
        projects: v.nullish(rowsOf(placeProjectShape), () => []),
        view_order: v.fallback(v.record(v.string(), v.unknown()), () => ({})),
      }),
    }),
    make: endpoint({ method: 'POST', path: base, body: viewMakeBodyShape, whenLost: 'again', answer: saved }),
    save: endpoint({ method: 'PATCH', path: one, body: viewBodyShape, whenLost: 'again', answer: saved }),
    delete: endpoint({ method: 'DELETE', path: one, whenLost: 'again', answer: 'none' }),
    templates: endpoint({
      method: 'GET',
      path: `${base}/templates` as const,
      answer: v.object({ data: rowsOf(viewTemplateCardShape) }),
    }),
    makeFromTemplate: endpoint({
      method: 'POST',
      path: `${base}/from-template` as const,
      body: viewTemplateStartShape,
      whenLost: 'again',
      answer: saved,
    }),
    saveOrder: endpoint({
      method: 'PUT',
      path: `${base}/order` as const,
      body: v.object({ ids: v.array(v.string()) }),
      whenLost: 'again',
      answer: 'none',
    }),
    readPublishImpact: endpoint({
      method: 'GET',
      path: `${one}/publish-impact` as const,
      answer: publishImpactShape,
    }),
    setPublic: shareEndpointsUnder(one).setPublic,
  };
}

export const VIEW_ENDPOINTS = {
  board: viewEndpointsOf('board'),
  calendar: viewEndpointsOf('calendar'),
  dataset: viewEndpointsOf('dataset'),
};

export const saveDatasetColumnsEndpoint = endpoint({
  method: 'PATCH',
  path: `${VIEW_LIST_PATHS.dataset}/:id/columns`,
  body: columnsChangeShape,
  whenLost: 'again',
  answer: v.object({ view: TABLE_VIEW_SHAPES.dataset, table: customTableShape }),
});

export const saveCalendarSlugEndpoint = shareEndpointsUnder(`${VIEW_LIST_PATHS.calendar}/:id`).setSlug;

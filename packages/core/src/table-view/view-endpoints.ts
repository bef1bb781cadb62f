import * as v from 'valibot';
import { placeProjectShape, customTableShape } from '../custom-table/table/custom-table';
import { fieldLayoutEntryShape } from '../custom-table/field-layout/field-layout';
import { endpoint, type Fresh, rowsOf } from '../http/endpoint';
import { permissionFieldsShape } from '../permission/permission-answer';
import { sharedTemplateCardShape } from '../template/template-records';
import { shareEndpointsUnder } from '../sharing/share-endpoints';
import { tableViewShapes, type TableView } from './table-view';
import { VIEW_LIST_PATHS, type TableViewKind } from './view-list-paths';

const idOrNull = v.nullable(v.number());
const tokens = v.array(v.string());
const grantsShape = permissionFieldsShape.entries.grants.wrapped;

/** Contains only what was changed. The site saves either all changes or none. */
const viewBodyShape = v.partial(
  v.object({
    name: v.string(),
    /** The changes of the table to which the view belongs. */
    table: v.record(v.string(), v.unknown()),
    /** The site keeps the fields that are missing here in their place. */
    field_layout: v.array(fieldLayoutEntryShape),
    /** By the token of the field. Null if the field uses the Grant List of the view again. */
    field_grants: v.record(v.string(), v.nullable(grantsShape)),
    /** By field id, then by the id of the option. */
    option_grants: v.record(v.string(), v.record(v.string(), v.nullable(grantsShape))),
    owner_id: v.string(),
    grants: grantsShape,
    shared_as_template: v.boolean(),

    // If the request also contains the list of fields, a picked field is identified by its position in that list.
    board_title_picks: tokens,
    board_color_field_id: idOrNull,
    board_color_field_index: idOrNull,
    calendar_title_picks: tokens,
    calendar_field_id: idOrNull,
    calendar_field_index: idOrNull,
    calendar_color_field_id: idOrNull,
    calendar_color_field_index: idOrNull,

    column_order: tokens,
    /** The site keeps the state of columns that the list does not show, such as those of disabled fields. */
    hidden_columns: tokens,
  }),
);
export type SentViewBody = v.InferOutput<typeof viewBodyShape>;

type GrantKey = 'grants' | 'field_grants' | 'option_grants';
/** The Grant Lists of a saved view are made from the newest ones when the request is sent. */
export type ViewBody = Omit<SentViewBody, GrantKey> & {
  [Key in GrantKey]?: Fresh<NonNullable<SentViewBody[Key]>> | undefined;
};

const viewMakeBodyShape = v.object({
  ...viewBodyShape.entries,
  custom_table_id: v.optional(v.string()),
  /** Replaces `custom_table_id` if a new table is created together with the view. */
  new_table: v.optional(v.record(v.string(), v.unknown())),
});
export type ViewMakeBody = ViewBody & Omit<v.InferOutput<typeof viewMakeBodyShape>, keyof ViewBody>;

const viewTemplateCardShape = v.object({
  ...sharedTemplateCardShape.entries,
  /** The names of the fields in its table. */
  field_names: v.fallback(v.array(v.string()), () => []),
});
export type ViewTemplateCard = v.InferOutput<typeof viewTemplateCardShape>;

const viewTemplateStartShape = v.object({
  name: v.string(),
  place: v.string(),
  shared_template_id: v.string(),
});
/** The request for a new view and a new table from a shared template. */
export type ViewTemplateStart = v.InferOutput<typeof viewTemplateStartShape>;

/** A change of the columns in a dataset. It is saved at once, without a dialog. */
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
  const viewShape = tableViewShapes[kind] as unknown as v.GenericSchema<unknown, TableView<Kind>>;
  const savedShape = v.object({ view: viewShape, table: customTableShape });

  return {
    list: endpoint({
      method: 'GET',
      path: base,
      answer: v.object({
        data: rowsOf(viewShape),
        projects: v.nullish(rowsOf(placeProjectShape), () => []),
        view_order: v.fallback(v.record(v.string(), v.unknown()), () => ({})),
        /** Set if the list has only the views that are stored on the device. The site never sends it. */
        from_device: v.optional(v.boolean()),
      }),
    }),
    make: endpoint({
      method: 'POST',
      path: base,
      body: viewMakeBodyShape,
      whenLost: 'if-missing',
      answer: savedShape,
    }),
    save: endpoint({
      method: 'PATCH',
      path: one,
      body: viewBodyShape,
      whenLost: 'again',
      answer: savedShape,
    }),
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
      whenLost: 'if-missing',
      answer: savedShape,
    }),
    saveOrder: endpoint({
      method: 'PUT',
      path: `${base}/order` as const,
      body: v.object({ ids: v.array(v.string()) }),
      whenLost: 'again',
      isPatient: true,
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

export const viewEndpoints = {
  board: viewEndpointsOf('board'),
  calendar: viewEndpointsOf('calendar'),
  dataset: viewEndpointsOf('dataset'),
};

export const saveDatasetColumnsEndpoint = endpoint({
  method: 'PATCH',
  path: `${VIEW_LIST_PATHS.dataset}/:id/columns`,
  body: columnsChangeShape,
  whenLost: 'again',
  isPatient: true,
  answer: v.object({ view: tableViewShapes.dataset, table: customTableShape }),
});

export const saveCalendarSlugEndpoint = shareEndpointsUnder(`${VIEW_LIST_PATHS.calendar}/:id`).setSlug;

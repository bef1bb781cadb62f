/*
 * Lays out the basic settings of a view: the template it came from, its name and table, settings
 * particular to its kind, and its deletion. The stores in `parts` hold what is edited, while
 * `live` supplies the view and table to display and the rights that follow from them. Typing goes
 * straight to the name store. Saving is not done here, but rating and deleting act at once,
 * without the dialog's save button.
 */
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { TableView } from '@velmora/core/table-view/table-view';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import {
  VIEW_NAME_HINT,
  viewDeleteLabel,
  viewDeleteLine,
  viewDeleteQuestion,
  viewNameLabel,
  viewSourceLine,
} from '@velmora/core/table-view/view-words';
import type { TableNameStore } from '@velmora/hooks/custom-table/table-edit/table-name-store';
import type { ViewPicks } from '@velmora/hooks/table-view/settings-box/view-basic-part';
import { viewBoxCanEdit, type ViewBoxLive } from '@velmora/hooks/table-view/settings-box/view-box-basis';
import type { ViewDelete } from '@velmora/hooks/table-view/settings-box/view-delete';
import { putViewTemplateRating, viewTemplatesKey } from '@velmora/hooks/table-view/view-list';
import { useQueryClient } from '@tanstack/react-query';
import { Label } from '@velmora/ui/form/label';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { useId } from 'react';
import { useStore } from 'zustand';
import { TemplateSourceCard } from '../../template/template-source-card';
import { InlineDeleteConfirm } from './inline-delete-confirm';

export interface BasicSectionPanelProps {
  parts: {
    basis: { kind: TableViewKind; word: string; removal: ViewDelete };
    basic: { name: TableNameStore };
    /** Additional settings of this kind of view. */
    picks: Pick<ViewPicks, 'panel'> | null;
  };
  /**
   * The view in it is null while a new one is being made. The template card and the deletion are
   * then both left out.
   */
  live: ViewBoxLive;
}

/** 基本設定 in the settings of a view: its name, its table and the button that deletes it. */
export function BasicSectionPanel({ parts, live }: BasicSectionPanelProps) {
  const { basis, basic, picks } = parts;
  const { view, table } = live;
  // The right to edit governs just the fieldset and the panel of `picks`. The template card and
  // the deletion stay outside, because a disabled fieldset also disables the buttons inside it. A
  // person who may not edit can therefore still rate the template, and deletion depends on
  // `can_delete` alone.
  const isEditable = viewBoxCanEdit(live);
  return (
    <div className="flex flex-col gap-5">
      <FormPaneTitle>基本設定</FormPaneTitle>
      {view?.template_source && <ViewTemplateSource kind={basis.kind} view={view} />}
      <fieldset disabled={!isEditable} className="flex min-w-0 flex-col gap-5">
        <NameField label={viewNameLabel(basis.word)} store={basic.name} />
        <p className="text-muted">{viewSourceLine(table.name)}</p>
        {picks?.panel(isEditable)}
      </fieldset>
      {view?.can_delete && <ViewRemoval {...basis} view={view} table={table} />}
    </div>
  );
}

/** The name has its own store, so that typing it renders only this field. */
function NameField({ label, store }: { label: string; store: TableNameStore }) {
  // The generated id ties the label to its input and stays unique if several such fields are on
  // the page.
  const id = useId();
  const { name, setName } = useStore(store);
  return (
    <Label label={label} htmlFor={id}>
      <TextInput
        id={id}
        value={name}
        placeholder={VIEW_NAME_HINT}
        onChange={(typed) => setName(String(typed))}
      />
    </Label>
  );
}

/**
 * Must be rendered only for a view that has a `template_source`, as the panel above does. The `!`
 * below relies on that condition.
 */
function ViewTemplateSource({ kind, view }: { kind: TableViewKind; view: TableView }) {
  const client = useQueryClient();
  const source = view.template_source!;
  return (
    <TemplateSourceCard
      source={source}
      cardsKey={viewTemplatesKey(kind)}
      onRated={(rating) => {
        // The rating is stored under the listing id, so a source without one is skipped here.
        if (source.listing_id) putViewTemplateRating(client, kind, source.listing_id, rating);
      }}
    />
  );
}

interface ViewRemovalProps {
  word: string;
  removal: ViewDelete;
  view: TableView;
  table: CustomTable;
}

/**
 * The spread of `basis` supplies `word` and `removal`; the view and table are passed separately
 * because they come from `live`.
 */
function ViewRemoval({ word, removal, view, table }: ViewRemovalProps) {
  // Both are actions, so they are read without subscribing. The state of the question itself is
  // kept by InlineDeleteConfirm.
  const { readLine, confirm } = removal.getState();
  return (
    <InlineDeleteConfirm
      label={viewDeleteLabel(word)}
      question={viewDeleteQuestion(word, view.name)}
      readLine={readLine}
      failedLine={viewDeleteLine(table.name)}
      onConfirm={() => void confirm()}
    />
  );
}

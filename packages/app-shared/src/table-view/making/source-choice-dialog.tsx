/*
 * Asks where a new view gets its table from: a new table, an existing one or a template. The first
 * and last choices go straight to the caller, which decides what is shown next. The choice of an
 * existing table is handled here, by drawing a table picker in place of the choices.
 */
import { useState } from 'react';
import { rowsOf, type Read } from '@velmora/core/async/read';
import type { PlaceProject } from '@velmora/core/sharing/place-groups';
import { SOURCE_CHOICE_WORDS } from '@velmora/core/table-view/making/making-words';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { TablePickerDialog, type PickableRow } from '../../custom-data-modal/dialogs/table-picker-dialog';

export interface SourceChoiceDialogProps<Table extends PickableRow> {
  title: string;
  /** The tables on which the person may create a view. */
  tables: Read<readonly Table[]>;
  projects: readonly PlaceProject[];
  /** The name of the kind of view. Templates are only offered if this and `onTemplate` are given. */
  word?: string;
  onNewTable: () => void;
  /**
   * Gets the whole row, although the picker reports only an id.
   */
  onPick: (table: Table) => void;
  /**
   * The explicit `undefined` lets a caller pass the prop without a value even under exact optional
   * property types.
   */
  onTemplate?: (() => void) | undefined;
  onClose: () => void;
}

/** Asks for the table of a new view. */
export function SourceChoiceDialog<Table extends PickableRow>(props: SourceChoiceDialogProps<Table>) {
  const { title, tables, projects, word, onTemplate, onClose } = props;
  // Nothing sets this back to false. Closing the picker calls `onClose` and so ends the whole
  // dialog, and the choices appear again only when the component is mounted anew.
  const [isPicking, setPicking] = useState(false);

  // This return has to stay below the hooks, which React needs in the same order at each render.
  if (isPicking) {
    return (
      <TablePickerDialog
        title={title}
        rows={tables}
        projects={projects}
        emptyLine={SOURCE_CHOICE_WORDS.noTables}
        confirmWhenEmpty={false}
        onPick={(id) => {
          // The id is looked up in the tables of the latest render, which may have been read again
          // while the picker was open. If no row has the id any more, `onPick` is not called.
          const table = rowsOf(tables).find((each) => each.id === id);
          if (table) props.onPick(table);
        }}
        onClose={onClose}
      />
    );
  }

  return (
    <ModalShell
      title={title}
      widthClass="max-w-md"
      bodyClass="flex flex-col gap-2 p-4"
      onClose={onClose}
      footer={
        <Button variant="quiet" onClick={onClose}>
          取消
        </Button>
      }
    >
      <SourceChoiceButton
        test="source-new"
        icon="plus"
        title={SOURCE_CHOICE_WORDS.newTable}
        line={SOURCE_CHOICE_WORDS.newTableLine}
        onClick={props.onNewTable}
      />
      <SourceChoiceButton
        test="source-existing"
        icon="table"
        title={SOURCE_CHOICE_WORDS.existing}
        line={SOURCE_CHOICE_WORDS.existingLine}
        onClick={() => setPicking(true)}
      />
      {word && onTemplate && (
        <SourceChoiceButton
          test="source-template"
          icon="copy"
          title={SOURCE_CHOICE_WORDS.template}
          line={SOURCE_CHOICE_WORDS.templateLine(word)}
          onClick={onTemplate}
        />
      )}
    </ModalShell>
  );
}

/**
 * `test` becomes the `data-test` attribute by which tests find a choice, such as `source-new`, and
 * `icon` is a name for `Icon`, such as `plus`.
 */
interface SourceChoiceButtonProps {
  test: string;
  icon: string;
  title: string;
  line: string;
  onClick: () => void;
}

/** A button for one of the ways to create a view. */
export const SourceChoiceButton = ({ test, icon, title, line, onClick }: SourceChoiceButtonProps) => (
  <button
    type="button"
    data-test={test}
    onClick={onClick}
    className="flex w-full cursor-pointer items-start gap-3 rounded-xl border border-edge p-3 text-left transition-colors hover:bg-surface-hover active:bg-surface-press"
  >
    <Icon name={icon} className="mt-0.5 shrink-0 text-base text-primary-ink" />
    <span className="min-w-0">
      <span className="block font-semibold">{title}</span>
      <span className="block text-xs text-muted">{line}</span>
    </span>
  </button>
);

import { rowsOf, type Read } from '@velmora/core/async/read';
import type { PlaceProject } from '@velmora/core/sharing/place-groups';
import { SOURCE_CHOICE_WORDS } from '@velmora/core/table-view/making/making-words';
import { Button } from '@velmora/ui/button/button';
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { useState } from 'react';
import { TablePickerDialog, type PickableRow } from '../../custom-data-modal/dialogs/table-picker-dialog';
import { SourceChoiceButton } from './source-choice-button';

export interface SourceChoiceDialogProps<Table extends PickableRow> {
  title: string;
  /** The tables on which the person may create a view. */
  tables: Read<readonly Table[]>;
  projects: readonly PlaceProject[];
  /** The name of the kind of view. Templates are only offered if this and `onTemplate` are given. */
  word?: string;
  onNewTable: () => void;
  onPick: (table: Table) => void;
  onTemplate?: (() => void) | undefined;
  onClose: () => void;
}

/** Asks for the table of a new view. */
export function SourceChoiceDialog<Table extends PickableRow>(props: SourceChoiceDialogProps<Table>) {
  const { title, tables, projects, word, onTemplate, onClose } = props;
  const [isPicking, setPicking] = useState(false);

  if (isPicking) {
    return (
      <TablePickerDialog
        title={title}
        rows={tables}
        projects={projects}
        emptyLine={SOURCE_CHOICE_WORDS.noTables}
        confirmWhenEmpty={false}
        onPick={(id) => {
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

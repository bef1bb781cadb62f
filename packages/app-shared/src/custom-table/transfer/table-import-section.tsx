/*
 * Takes a CSV file, shows what importing it would do, and starts the import on a click. The state
 * is in the flow of `useTableImport`: taking a file fills in either `checked` or the reason in
 * `why`, and the two selects change the modes that the settings are made from. The summary and the
 * start use the same settings. Because the flow gets `kept`, a chosen file outlives this
 * component, so state that must survive belongs there and not in a `useState` here.
 */
import { AWAITS_BLOCKS } from '@velmora/core/web/document/late-blocks';
import { cn } from '@velmora/core/look/cn';
import type { BuiltinField } from '@velmora/core/custom-table/table/builtin-names';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import { importSummary } from '@velmora/core/custom-table/transfer/import-summary';
import {
  IMPORT_OPTION_CHOICES,
  IMPORT_PEOPLE_CHOICES,
  TRANSFER_WORDS,
  type ImportOptionMode,
  type ImportPeopleMode,
} from '@velmora/core/custom-table/transfer/transfer-words';
import type { ViewRef } from '@velmora/core/table-view/view-ref';
import { importSettingsOf, mayStartImport } from '@velmora/hooks/custom-table/transfer/table-import-store';
import type { TableTransferStore } from '@velmora/hooks/custom-table/transfer/table-transfer-store';
import { useTableImport } from '@velmora/hooks/custom-table/transfer/use-table-import';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { StatusText } from '@velmora/ui/form/status-text';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { useId } from 'react';
import { useRefusalToast } from '../../toast/use-refusal-toast';
import { ImportDropTarget } from './import-drop-target';
import { NOTE_BOX_CLASS } from './note-box';

interface TableImportSectionProps {
  table: CustomTable;
  names: Readonly<Record<BuiltinField, string>>;
  /**
   * Null if the import is not made from a view.
   */
  view: ViewRef | null;
  /** Null while the site's limit is not known. */
  maxKb: number | null;
  /**
   * Given to the import flow, which has the request in its hands. The button does not call it.
   */
  onStarted: () => void;
  /** Keeps the chosen file and its check while the section is not mounted. */
  kept: TableTransferStore;
}

/** The 匯入資料 section. A file is checked first, and imported only after the person has seen the effect. */
export function TableImportSection(props: TableImportSectionProps) {
  const { table, names, view, maxKb, onStarted, kept } = props;
  // Only people who may edit the fields can add choices.
  const canEditFields = table.can_edit_fields;
  // The refusal toast is passed in, so that the flow can report a refusal without knowing about
  // the interface. `maxKb` is not passed here but with each `take`, so a file is judged by the
  // limit known at that moment, which can still be null.
  const flow = useTableImport(table.id, view, onStarted, useRefusalToast(), kept);
  // The selects can report null for no choice. Their handlers ignore it, so both modes keep a
  // value at all times.
  const { checked, why, optionMode, peopleMode, running, started } = flow;
  // Made once per render and used for both the summary and the start. If the start made its own,
  // the person could confirm an effect other than the one shown. `canEditFields` is part of it,
  // because without that right the select for the choices is replaced by a text and the stored
  // `optionMode` is not the person's to set.
  const settings = importSettingsOf(flow, canEditFields);
  // Only used if the select is shown. The text that replaces it is no form control, so its label
  // points to nothing.
  const optionId = useId();
  const peopleId = useId();

  // The name of the attribute is a constant, hence the spread with a computed key. It is set under
  // the same condition that enables the import button. `|| undefined` matters, because React
  // leaves out an attribute that is undefined but can write false as text.
  return (
    <section
      {...{ [AWAITS_BLOCKS]: mayStartImport(flow) || undefined }}
      className="@container flex flex-col gap-4"
    >
      <FormPaneTitle>{TRANSFER_WORDS.importTitle}</FormPaneTitle>
      <ImportDropTarget
        fileName={flow.fileName}
        fileSize={flow.fileSize}
        busy={flow.busy}
        maxKb={maxKb}
        names={names}
        onTake={(file) => void flow.take(file, maxKb)}
      />
      <StatusText>{TRANSFER_WORDS.importAddsOnly}</StatusText>
      {why && (
        <StatusText tone="error" role="alert">
          {why}
        </StatusText>
      )}
      {checked && (
        <ul className={NOTE_BOX_CLASS}>
          {importSummary(checked, settings).map(({ kind, tone, text }, at) => (
            <li
              key={`${kind}-${at}`}
              className={cn('flex items-start gap-1.5', tone === 'warn' && 'text-warning-ink')}
            >
              {tone === 'warn' && <Icon name="alert" className="mt-0.5 shrink-0" />}
              <span className="min-w-0">{text}</span>
            </li>
          ))}
        </ul>
      )}
      <div className="grid grid-cols-1 gap-4 @md:grid-cols-2">
        {canEditFields ? (
          <Label label={TRANSFER_WORDS.optionLabel} htmlFor={optionId}>
            <SelectGroup
              id={optionId}
              value={optionMode}
              options={IMPORT_OPTION_CHOICES}
              onChange={(mode) => mode !== null && flow.setOptionMode(mode as ImportOptionMode)}
            />
          </Label>
        ) : (
          <Label label={TRANSFER_WORDS.optionLabel}>
            <StatusText>{TRANSFER_WORDS.optionsIgnored}</StatusText>
          </Label>
        )}
        <Label label={TRANSFER_WORDS.peopleLabel} htmlFor={peopleId}>
          <SelectGroup
            id={peopleId}
            value={peopleMode}
            options={IMPORT_PEOPLE_CHOICES}
            onChange={(mode) => mode !== null && flow.setPeopleMode(mode as ImportPeopleMode)}
          />
        </Label>
      </div>
      <Button
        variant="outline"
        className="self-start"
        disabled={!mayStartImport(flow)}
        onClick={() => void flow.startImport(settings)}
      >
        {running ? TRANSFER_WORDS.importing : TRANSFER_WORDS.importTitle}
      </Button>
      {started && <StatusText role="status">{TRANSFER_WORDS.importStarted}</StatusText>}
    </section>
  );
}

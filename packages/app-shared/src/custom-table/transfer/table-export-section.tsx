/*
 * Lets the person save the rows of a table as a CSV file, after telling how many there are and
 * what the file loses. A click first asks the site for the address of the file, with the chosen
 * way to write people, and then gives that address to the platform's download. If no address comes
 * back, a toast tells why. The count comes from the parent and is only used for the text and for
 * disabling the button.
 */
import type { BuiltinField } from '@velmora/core/custom-table/table/builtin-names';
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import type { TransferInfo } from '@velmora/core/custom-table/transfer/transfer-endpoints';
import {
  EXPORT_FAILED,
  EXPORT_PEOPLE_CHOICES,
  exportCountLine,
  exportFileShapeLine,
  nothingToExport,
  TRANSFER_WORDS,
  type ExportPeople,
} from '@velmora/core/custom-table/transfer/transfer-words';
import type { ViewRef } from '@velmora/core/table-view/view-ref';
import { useTableExport } from '@velmora/hooks/custom-table/transfer/use-table-export';
import { useSiteFileDownload } from '@velmora/hooks/platform/platform-context';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { Label } from '@velmora/ui/form/label';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { StatusText } from '@velmora/ui/form/status-text';
import { FormPaneTitle } from '@velmora/ui/tabs/form-rail';
import { useId, useState } from 'react';
import { useRefusalToast } from '../../toast/use-refusal-toast';
import { NOTE_BOX_CLASS } from './note-box';

interface TableExportSectionProps {
  table: CustomTable;
  names: Readonly<Record<BuiltinField, string>>;
  view: ViewRef | null;
  info: TransferInfo | null;
  /**
   * Not the same as `info` being null. After a failed count the button is enabled whatever
   * `nothingToExport` returns, so that a count that cannot be read does not block the export.
   */
  infoFailed: boolean;
}

/** The 匯出資料 section. It says what the file will contain before it is created. */
export function TableExportSection(props: TableExportSectionProps) {
  const { table, names, view, info, infoFailed } = props;
  // The choice starts with the email. For names a warning is shown below the select, because two
  // people can have the same one.
  const [people, setPeople] = useState<ExportPeople>('email');
  const askForAddress = useTableExport(table.id, view);
  const download = useSiteFileDownload();
  const refuse = useRefusalToast();
  // Ties the label to the select. A fixed id would clash if the section were on the page twice.
  const peopleId = useId();

  // Nothing waits for this promise, as the click handler drops it. A refusal is therefore shown
  // from in here.
  async function saveFile(): Promise<void> {
    const outcome = await askForAddress(people);
    // The file is named after the table, so the table 出版社 is saved as 出版社.csv. A refusal without a
    // reason of its own falls back to `EXPORT_FAILED`.
    if (outcome.ok) await download.saveAddress({ address: outcome.value, name: `${table.name}.csv` });
    else refuse(outcome.refusal ?? EXPORT_FAILED);
  }

  return (
    <section className="flex flex-col gap-4">
      <FormPaneTitle>{TRANSFER_WORDS.exportTitle}</FormPaneTitle>
      <Label label={TRANSFER_WORDS.peopleLabel} htmlFor={peopleId}>
        <SelectGroup
          id={peopleId}
          value={people}
          options={EXPORT_PEOPLE_CHOICES}
          onChange={(picked) => picked !== null && setPeople(picked as ExportPeople)}
        />
        {people === 'name' && (
          <StatusText size="xs" tone="warning">
            {TRANSFER_WORDS.sameNameWarning}
          </StatusText>
        )}
      </Label>
      <div className={NOTE_BOX_CLASS}>
        <p>{exportCountLine(info, infoFailed)}</p>
        <p>
          {exportFileShapeLine(names)} {TRANSFER_WORDS.exportManyValues}
        </p>
        <p>{TRANSFER_WORDS.exportBodyLoss}</p>
      </div>
      <Button
        variant="outline"
        className="self-start"
        disabled={!infoFailed && nothingToExport(info)}
        onClick={() => void saveFile()}
      >
        <Icon name="download" />
        {TRANSFER_WORDS.exportTitle}
      </Button>
    </section>
  );
}

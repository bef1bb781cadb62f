/*
 * Offers the transfer formats as radio buttons; the cast of the picked value relies on
 * FORMAT_OPTIONS holding nothing but values of TransferFormat.
 */
import { FORMAT_OPTIONS, type TransferFormat } from '@velmora/core/document/transfer/transfer-format';
import { RadioGroup } from '@velmora/ui/form/choices/radio-group';

export function FormatChoice({
  value,
  onChange,
}: {
  value: TransferFormat;
  onChange: (format: TransferFormat) => void;
}) {
  return (
    <RadioGroup
      aria-label="格式"
      options={FORMAT_OPTIONS}
      value={value}
      onValueChange={(picked) => onChange(picked as TransferFormat)}
    />
  );
}

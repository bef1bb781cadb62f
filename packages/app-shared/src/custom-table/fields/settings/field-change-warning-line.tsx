import type { FieldChangeWarning } from '@velmora/core/custom-table/field-editor/field-change-warning';
import { Alert } from '@velmora/ui/modal/alert';
import { WARNING_TONE } from '../warning-tone';

/** What the changes of a card will cost the values that its field holds, a line for each. */
export const FieldChangeWarningLine = ({ warning }: { warning: FieldChangeWarning }) => (
  <Alert role="status" tone={WARNING_TONE[warning.level]} data-test="field-change-warning">
    <p className="wrap-anywhere whitespace-pre-line">{warning.message}</p>
  </Alert>
);

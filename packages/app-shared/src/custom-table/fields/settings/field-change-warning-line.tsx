import type { FieldChangeWarning } from '@velmora/core/custom-table/field-editor/field-change-warning';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { Alert } from '@velmora/ui/modal/alert';
import { WARNING_TONE } from '../warning-tone';

/** The warnings about stored values that the changes of a card will delete, with a line for each. */
export const FieldChangeWarningLine = ({ warning }: { warning: FieldChangeWarning }) => (
  <Alert role="status" tone={WARNING_TONE[warning.level]} data-test="field-change-warning">
    <p className="wrap-anywhere whitespace-pre-line">{toVisibleText(warning.message)}</p>
  </Alert>
);

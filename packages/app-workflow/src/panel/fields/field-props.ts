import { type Read } from '@velmora/core/async/read';
import type { WorkflowCredential } from '@velmora/core/workflow/node-form/node-form-endpoints';
import type { NodeField } from '@velmora/core/workflow/node-form/node-type';

/**
 * The props of the control for every kind of field. The title, the help, the preview and the switch to an Expression
 * are rendered around it.
 */
export interface FieldProps {
  field: NodeField;
  /** The value as a run reads it. In the graph, it may have another key. */
  value: unknown;
  /** Must be called with the whole new value, never a part of it. */
  onChange: (next: unknown) => void;
  /** All values of the form, for fields whose rules or choices depend on others. */
  values: Readonly<Record<string, unknown>>;
  nodeType: string;
  /** Until they are read, a field must not say that its credential was deleted. */
  credentials: Read<readonly WorkflowCredential[]>;
  disabled: boolean;

  // The following props are for Expressions, in the field itself or in the fields that it contains.

  /** The calculated value from the site. It has a part for each inner field. */
  preview: unknown;
  previewLoading: boolean;
  /** Whether the node has items that Expressions can read. */
  hasInput: boolean;
}

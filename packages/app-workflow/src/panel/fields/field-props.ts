import { type Read } from '@velmora/core/async/read';
import type { WorkflowCredential } from '@velmora/core/workflow/node-form/node-form-endpoints';
import type { NodeField } from '@velmora/core/workflow/node-form/node-type';

/**
 * What the component of every field kind is handed. It draws the control alone. The title, the help, the preview and
 * the switch to an Expression are drawn by the frame around it.
 */
export interface FieldProps {
  field: NodeField;
  /** The value as a run reads it. The graph may hold it under another key. */
  value: unknown;
  /** Hands back the whole new value, never a part of it. */
  onChange: (next: unknown) => void;
  /** The values of the form as its fields draw them, for fields whose rules or choices rest on others. */
  values: Readonly<Record<string, unknown>>;
  nodeType: string;
  /** Undefined until they were read. Until then a field must not call its credential deleted. */
  credentials: Read<readonly WorkflowCredential[]>;
  disabled: boolean;

  // The rest is for kinds that draw fields inside themselves.

  /** What the site worked the whole value out to. It holds a part for each inner field. */
  preview: unknown;
  previewLoading: boolean;
  /** Whether the node has items that Expressions can read. */
  hasInput: boolean;
}

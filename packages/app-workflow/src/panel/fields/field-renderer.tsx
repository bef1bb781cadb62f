/*
 * Draws one field of a node's form and decides which control edits its value. `FieldRenderer`
 * fills in missing props and sends notices straight to their component, while other kinds get a
 * frame with the title, the mode buttons, a drop target and the preview. Inside the frame,
 * `FieldControl` picks the control from the kind and the value. Text that an input cannot save yet
 * is reported up to the frame through a context, so that it survives a switch to an Expression.
 */
import { READING } from '@velmora/core/async/read';
import { newBoxName } from '@velmora/core/web/code/box-name';
import { switchedValue } from '@velmora/core/workflow/node-form/choices/switched-value';
import { asExpression } from '@velmora/core/workflow/node-form/expression/expression-value';
import {
  drawsFieldBox,
  holdsStructuredValue,
  isKnownFieldKind,
  nestsFields,
} from '@velmora/core/workflow/node-form/field-kinds';
import { drawsExpression } from '@velmora/core/workflow/node-form/preview-of';
import { BoxNameContext } from '@velmora/hooks/workflow/node-form/box-name-context';
import { Alert } from '@velmora/ui/modal/alert';
import { createElement, useState } from 'react';
import { FieldDropBox } from '../field-drop-box';
import { BracesOffer } from './braces-offer';
import { ExpressionInput } from './box/expression-input';
import { FixedValueInput } from './box/fixed-value-input';
import { HalfTypedContext } from './box/half-typed';
import { ExpressionSwitch } from './expression-switch';
import { FIELD_COMPONENTS } from './field-components';
import type { FieldProps } from './field-props';
import { FieldShell } from './field-shell';
import { NoticeField } from './notice-field';
import { useExpressionSwitch } from './use-expression-switch';

/**
 * Only these three props are required, so a field that contains others can draw them without
 * passing on what it does not know.
 */
type GivenFieldProps = Pick<FieldProps, 'field' | 'value' | 'onChange'> & Partial<FieldProps>;

export interface FieldRendererProps extends GivenFieldProps {
  /** The reason why the value cannot be calculated. */
  error?: string | undefined;
}

/**
 * One shared object, so that the default for `values` is the same on each render and does not look
 * like a change.
 */
const NO_VALUES = {};

/** One field of a node's form, with its title. Kinds that contain fields use this component for them too. */
export function FieldRenderer({
  error,
  values = NO_VALUES,
  nodeType = '',
  credentials = READING,
  preview,
  previewLoading = false,
  hasInput = false,
  disabled = false,
  ...rest
}: FieldRendererProps) {
  const props = { ...rest, values, nodeType, credentials, preview, previewLoading, hasInput, disabled };
  // A notice has no value to edit, so it needs no frame. The frame is a component of its own
  // because its hooks must not depend on this condition.
  return props.field.kind === 'notice' ? (
    <NoticeField {...props} />
  ) : (
    <FramedField {...props} error={error} />
  );
}

function FramedField({ error, ...props }: FieldProps & { error: string | undefined }) {
  const { field, value, onChange, preview, disabled } = props;
  // Created once per mounted field. `useFieldId` adds it to the key, so that equal keys in two
  // rows still give different ids for their labels.
  const [boxName] = useState(newBoxName);
  // The text of an input while it cannot be saved, otherwise null. The inputs set it through
  // `HalfTypedContext`.
  const [halfTyped, setHalfTyped] = useState<string | null>(null);
  // A structured value has no mode buttons of its own, even if its field allows an Expression.
  const canSwitch = field.allowsExpression && !holdsStructuredValue(field.kind);
  const { inExpressionMode, justSwitched, showsPair, looksLikeExpression, switchMode, attention } =
    useExpressionSwitch({
      canSwitch,
      value,
      halfTyped,
      onChange,
      // Unsaved text wins over the saved value. If 5.5 is saved and the input holds `5.50 {{
      // $json.s }}`, the Expression becomes `=5.50 {{ $json.s }}`; converting the saved value
      // would lose what was typed.
      switched: (held, toExpression) =>
        toExpression && halfTyped !== null
          ? asExpression(halfTyped)
          : switchedValue(held, field, toExpression),
    });

  return (
    <BoxNameContext value={boxName}>
      <HalfTypedContext value={setHalfTyped}>
        <FieldShell
          field={field}
          // Fields inside of the field show their own previews.
          preview={nestsFields(field.kind) ? undefined : preview}
          error={error}
          attention={attention}
          labelAside={
            showsPair && (
              <ExpressionSwitch isExpression={inExpressionMode} disabled={disabled} onChoose={switchMode} />
            )
          }
        >
          <FieldDropBox
            kind={field.kind}
            value={value}
            allowsExpression={canSwitch}
            disabled={disabled}
            onChange={onChange}
          >
            <FieldControl {...props} canSwitch={canSwitch} error={error} autofocus={justSwitched} />
          </FieldDropBox>
          {looksLikeExpression && <BracesOffer disabled={disabled} onSwitch={switchMode} />}
        </FieldShell>
      </HalfTypedContext>
    </BoxNameContext>
  );
}

interface FieldControlProps extends FieldProps {
  canSwitch: boolean;
  error: string | undefined;
  /**
   * True right after a switch, when another input takes the place of the one that had the focus.
   */
  autofocus: boolean;
}

/**
 * The order of the checks matters. A saved Expression comes first, because the control of a number
 * or a select could not show it. Then come the text boxes that can turn into an Expression, and
 * the table serves the rest.
 */
function FieldControl({ canSwitch, error, autofocus, ...props }: FieldControlProps) {
  const { field, value } = props;
  // A resource locator shows an Expression in its own input, with a way back to its list.
  if (drawsExpression(field, value) && field.kind !== 'resourceLocator') {
    return <ExpressionInput {...props} error={error} autofocus={autofocus} />;
  }
  // Without `canSwitch`, the same kinds fall through to the table, whose controls treat a typed
  // "=" as a normal character.
  if (canSwitch && drawsFieldBox(field.kind)) return <FixedValueInput {...props} />;
  // The check must come before the lookup: an unknown kind has no entry, and `createElement`
  // cannot draw `undefined`. Such a field gets the warning below instead of breaking the form.
  if (isKnownFieldKind(field.kind)) return createElement(FIELD_COMPONENTS[field.kind], props);
  return <Alert tone="warn">這個版本尚未支援「{field.kind}」欄位型別。</Alert>;
}

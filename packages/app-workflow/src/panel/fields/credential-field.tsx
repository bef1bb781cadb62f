/*
 * Lets the user choose one of the credentials that are open to the workflow, and explains an empty
 * or outdated choice. The list arrives as a read that may be loading, failed or loaded, and the
 * messages below the select depend on that state. A choice or a clear goes out through `onChange`.
 */
import { noneWords, loadedRead } from '@velmora/core/async/read';
import {
  credentialChoices,
  credentialEmptyLabel,
  credentialIsMissing,
} from '@velmora/core/workflow/node-form/choices/credential-choices';
import { cellText } from '@velmora/core/workflow/node-form/cell-text';
import { Button } from '@velmora/ui/button/button';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { StatusText } from '@velmora/ui/form/status-text';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { ReadLine } from '@velmora/ui/status/read-line';
import { useFieldId } from './field-id';
import type { FieldProps } from './field-props';

const NO_CREDENTIAL = noneWords('還沒有憑證開放給這個工作流。請憑證的擁有者在憑證的「權限」分頁加上它。');

/** Chooses a credential of the workflow. The node stores only its id, so that no secret is in the graph. */
export function CredentialField({ field, value, onChange, credentials: read, disabled }: FieldProps) {
  // `undefined` means "not known yet" and an empty list means "there are none". With `[]` for
  // both, a saved id would be reported as missing while the list is still loading.
  const credentials = read.state === 'loaded' ? read.value : undefined;
  const clear = () => onChange(null);
  // An empty array is truthy, so `ReadLine` is also drawn for a loaded list without entries, and
  // can then show `NO_CREDENTIAL`. `ReadFailed` needs the original read, because `credentials` no
  // longer tells a failure from loading.
  return (
    <div className="flex flex-col gap-1.5">
      <SelectGroup
        id={useFieldId(field)}
        aria-label={field.label}
        clearable
        value={cellText(value)}
        options={credentialChoices(credentials)}
        placeholder={credentialEmptyLabel(credentials)}
        disabled={disabled}
        onChange={onChange}
      />
      {credentialIsMissing(value, credentials) && (
        <StatusText tone="warning" size="xs">
          這裡找不到選的憑證。
          {!disabled && (
            <>
              {' '}
              <Button variant="link" className="py-0 text-xs" onClick={clear}>
                清掉
              </Button>
            </>
          )}
        </StatusText>
      )}
      {credentials && <ReadLine read={loadedRead(credentials)} none={NO_CREDENTIAL} size="xs" />}
      <ReadFailed read={read} size="xs" />
    </div>
  );
}

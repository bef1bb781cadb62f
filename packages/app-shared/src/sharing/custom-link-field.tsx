/*
 * Edits the last part of a share address, or shows it as plain text to somebody who may not change
 * it. The draft and the error belong to the host: typing goes out through `onType`, and `onSave`
 * carries no text, so the host saves the draft it already holds. Leaving the input saves, and so
 * does releasing Enter, unless that Enter belonged to an input method.
 */
import { SHARE_TAB_WORDS } from '@velmora/core/sharing/share-words';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { InputGroup, InputGroupText } from '@velmora/ui/form/input-group';
import { Label } from '@velmora/ui/form/label';
import { NO_PASSWORD_MANAGER_PROPS } from '@velmora/ui/form/text-box/no-password-manager';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { useId, useRef } from 'react';

export interface CustomLinkFieldProps {
  /** The path of the Share Page before the custom part. */
  prefix: string;
  /** The saved custom part. */
  slug: string | null;
  /**
   * If false, `draft` is ignored and the saved `slug` is shown after the prefix.
   */
  editable: boolean;
  draft: string;
  onType: (text: string) => void;
  /**
   * May be called repeatedly for the same draft, for example on Enter and again on blur, and also
   * when nothing was typed. The host has to cope with that.
   */
  onSave: () => void;
  error?: string | null;
  /**
   * Start of the `data-test` values: `share-slug` gives `share-slug-input`, `share-slug-text` and
   * `share-slug-error`.
   */
  testPrefix: string;
  /**
   * Names only the input for assistive technology; the visible label stays the same.
   */
  inputLabel?: string;
}

export function CustomLinkField({
  prefix,
  slug,
  editable,
  draft,
  onType,
  onSave,
  error,
  testPrefix,
  inputLabel = SHARE_TAB_WORDS.customLink,
}: CustomLinkFieldProps) {
  const id = useId();
  // A ref is enough, since no rendered output depends on it.
  const endsComposition = useRef(false);
  return (
    <Label label={SHARE_TAB_WORDS.customLink} htmlFor={editable ? id : undefined}>
      {editable ? (
        <InputGroup className={error ? 'border-danger' : undefined}>
          {/* The prefix of a row contains an id, which must leave enough room for the input. */}
          <InputGroupText className="max-w-3/5">
            <span className="truncate">{prefix}</span>
          </InputGroupText>
          <TextInput
            {...NO_PASSWORD_MANAGER_PROPS}
            id={id}
            data-saves-itself
            value={draft}
            placeholder={SHARE_TAB_WORDS.customLinkPlaceholder}
            aria-label={inputLabel}
            aria-invalid={Boolean(error)}
            spellCheck={false}
            data-test={`${testPrefix}-input`}
            onChange={(text) => onType(String(text))}
            onBlur={() => onSave()}
            // This is remembered for `onKeyUp`, because the release of Enter does not tell whether its press ended a
            // composition.
            onKeyDown={(event) => {
              // Each key press overwrites the value, so a plain Enter after a composition saves
              // again.
              endsComposition.current = isImeKey(event.nativeEvent);
            }}
            onKeyUp={(event) => event.key === 'Enter' && !endsComposition.current && onSave()}
          />
        </InputGroup>
      ) : (
        <p data-test={`${testPrefix}-text`} className="text-sm wrap-anywhere text-muted">
          {slug === null ? SHARE_TAB_WORDS.noCustomLink : prefix + slug}
        </p>
      )}
      {error && (
        <StatusText tone="error" role="alert" data-test={`${testPrefix}-error`}>
          {error}
        </StatusText>
      )}
    </Label>
  );
}

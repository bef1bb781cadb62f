/*
 * A small form that hands a typed address to the caller's `onSignIn` and shows why it was refused,
 * if it was. The text belongs to the parent, through `text` and `onType`, while the busy flag and
 * the error live here and are lost with the row. After a success the text is emptied and
 * `onOpened` is called, but only if the press that started it is still waiting.
 */
import { type FormEvent, useState } from 'react';

import { BROWSER_MENU_WORDS } from '@velmora/core/ai-agent/built-in-browser/browser-words';
import type { OpenWebsiteAnswer } from '@velmora/core/platform/built-in-browser';
import { writeIn } from '@velmora/core/web/first-box';
import { atPress } from '@velmora/core/web/press/at-press';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { TextInput } from '@velmora/ui/form/text-box/text-input';

export interface SignInRowProps {
  /** The typed address. */
  text: string;
  onType(text: string): void;
  onSignIn(url: string): Promise<OpenWebsiteAnswer>;
  onOpened(): void;
}

/** The menu first asks whether Chrome is installed, so the box may appear after the menu has opened. */
const writeAtOnce = (box: HTMLInputElement | null) => {
  if (box) writeIn(box);
};

/** Opens a website in the agent's browser, so that the person can sign in there for it. */
export function SignInRow({ text, onType, onSignIn, onOpened }: SignInRowProps) {
  const [busy, setBusy] = useState(false);
  const [error, setError] = useState<string | null>(null);
  // Trimmed for the check and for the call, but not in the box. A text of spaces only therefore
  // counts as empty and keeps the button disabled.
  const url = text.trim();

  async function submit(event: FormEvent): Promise<void> {
    event.preventDefault();
    // The button is disabled in the same cases; this check also holds for a submit that does not
    // come from the button.
    if (busy || url === '') return;

    // Taken before the `await`, because afterwards the press that submitted the form could no
    // longer be told from a later one.
    const press = atPress();
    setBusy(true);
    setError(null);
    // A rejected call is treated like the answer `not_web`, so `busy` is reset and the person sees
    // a message in either case.
    const answer = await onSignIn(url).catch((): OpenWebsiteAnswer => ({ ok: false, reason: 'not_web' }));
    setBusy(false);

    // The typed address stays in the box after a refusal, so it can be corrected instead of typed
    // again.
    if (!answer.ok)
      return setError(
        answer.reason === 'not_web' ? BROWSER_MENU_WORDS.signInNotWeb : BROWSER_MENU_WORDS.signInTooManyTabs,
      );
    press.ifStillWaiting(() => {
      onType('');
      onOpened();
    });
  }

  return (
    <form onSubmit={(event) => void submit(event)} className="flex flex-col gap-1.5 p-3">
      <div>
        <p>{BROWSER_MENU_WORDS.signInTitle}</p>
        <StatusText size="xs">{BROWSER_MENU_WORDS.signInHint}</StatusText>
      </div>
      <div className="flex gap-2">
        <TextInput
          ref={writeAtOnce}
          aria-label={BROWSER_MENU_WORDS.signInTitle}
          data-test="browser-menu-sign-in-url"
          placeholder={BROWSER_MENU_WORDS.signInPlaceholder}
          inputMode="url"
          enterKeyHint="go"
          spellCheck={false}
          value={text}
          onChange={(typed) => onType(String(typed))}
          className="min-w-0 grow"
        />
        <Button
          type="submit"
          variant="outline"
          data-test="browser-menu-sign-in"
          disabled={busy || url === ''}
        >
          {BROWSER_MENU_WORDS.signInButton}
        </Button>
      </div>
      {error && (
        <StatusText tone="error" size="xs" role="alert" data-test="browser-menu-sign-in-error">
          {error}
        </StatusText>
      )}
    </form>
  );
}

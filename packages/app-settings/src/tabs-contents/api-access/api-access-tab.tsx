/*
 * Lays out two sections, one for client sign-ins and one for personal tokens, and opens the
 * dialogs for a new token above them. `useApiAccessScreen` holds which dialog is open. The button
 * opens the form, the form reports the finished token through `made`, and the reveal dialog gets
 * that token from the open state. The lists take only an address and load their rows elsewhere.
 */
import { ListTable } from '@velmora/app-shared/list-table/list-table';
import {
  CLIENT_SIGN_IN_LIST_ADDRESS,
  PERSONAL_TOKEN_LIST_ADDRESS,
} from '@velmora/core/settings/api-access/api-access-requests';
import {
  CLIENT_SIGN_INS_NOTE,
  CLIENT_SIGN_INS_TITLE,
  PERSONAL_TOKEN_ADD_LABEL,
  PERSONAL_TOKENS_NOTE,
  PERSONAL_TOKENS_TITLE,
} from '@velmora/core/settings/api-access/api-access-words';
import { useApiAccessScreen } from '@velmora/hooks/settings/api-access/use-api-access-screen';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import type { ReactNode } from 'react';
import { PersonalTokenFormDialog } from './personal-token-form-dialog';
import { PersonalTokenRevealDialog } from './personal-token-reveal-dialog';

/** The API 存取 tab: everything that can act on the site for the person from outside of this page. */
export function ApiAccessTab() {
  // `open` has one kind at a time, so the form and the reveal dialog are never shown together.
  // Each dialog is mounted only while its kind is set, and the token is passed on only in the
  // `reveal` state.
  const { open, openForm, made, close, closeReveal } = useApiAccessScreen();
  return (
    <div className="space-y-8">
      <Section title={CLIENT_SIGN_INS_TITLE} note={CLIENT_SIGN_INS_NOTE}>
        <ListTable address={CLIENT_SIGN_IN_LIST_ADDRESS} />
      </Section>
      <Section
        title={PERSONAL_TOKENS_TITLE}
        note={PERSONAL_TOKENS_NOTE}
        action={
          <Button variant="outline" onClick={openForm}>
            {PERSONAL_TOKEN_ADD_LABEL}
          </Button>
        }
      >
        <ListTable address={PERSONAL_TOKEN_LIST_ADDRESS} />
      </Section>
      {open.kind === 'form' && <PersonalTokenFormDialog onMade={made} onClose={close} />}
      {open.kind === 'reveal' && <PersonalTokenRevealDialog token={open.token} onClose={closeReveal} />}
    </div>
  );
}

interface SectionProps {
  title: string;
  note: string;
  /**
   * Shown at the right of the title. The sign-ins section leaves it out, as nothing is added there
   * by hand.
   */
  action?: ReactNode;
  children: ReactNode;
}

const Section = ({ title, note, action, children }: SectionProps) => (
  <section className="space-y-4">
    <div className="flex items-end justify-between gap-4">
      <div className="space-y-1">
        <h2 className="text-base font-semibold">{title}</h2>
        <StatusText>{note}</StatusText>
      </div>
      {action}
    </div>
    {children}
  </section>
);

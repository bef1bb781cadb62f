/*
 * Asks where a new account should be connected and, for some services, which parts of it to
 * authorize. The chosen place and the ticked services are combined into the start address, which
 * ConnectDialogFrame turns into a link. As long as either choice is incomplete, start is null and
 * the frame shows a disabled button instead.
 */
import {
  ACCOUNT_CONNECT_WORDS,
  type AccountService,
  withServices,
} from '@velmora/core/credentials/account-connection';
import type { CredentialConnectTo } from '@velmora/core/credentials/credential-requests';
import { CheckboxGroup } from '@velmora/ui/form/choices/checkbox-group';
import { Label } from '@velmora/ui/form/label';
import { StatusText } from '@velmora/ui/form/status-text';
import { useState } from 'react';
import { ConnectDialogFrame } from './connect-dialog-frame';
import { ConnectPlaceField, useConnectPlace } from './connect-place-field';

const SERVICES_LABEL = '要授權的服務';
const NO_SERVICE = '至少勾選一項服務。';
/**
 * Shown only while the chosen place is private.
 */
const PRIVATE_NOTE =
  '連結成私人的帳號，一開始就開放給「所有私人 AI Agent」和「所有私人工作流」：你自己的私人 AI Agent 與私人工作流都能使用它。不想開放時，請在它的「權限」分頁拿掉它們。';

export interface AccountConnectDialogProps {
  service: AccountService;
  connectTo: CredentialConnectTo;
  onClose(): void;
}

/** Asks for the place of a new account, on a client that runs on the site's own pages. */
export function AccountConnectDialog({ service, connectTo, onClose }: AccountConnectDialogProps) {
  const { title, intro, go, notes, services } = ACCOUNT_CONNECT_WORDS[service];
  const { place, setValue } = useConnectPlace(connectTo);
  // Everything is ticked at first. The initial function runs only on mounting, so a different
  // service needs a newly mounted dialog to get its own ticks.
  const [ticked, setTicked] = useState(() => (services ?? []).map(({ value }) => value));
  // Undefined services mean that there is nothing to choose, which is different from choosing
  // nothing. Without services, ticked is empty but the link still works; with two services, it is
  // disabled only after both are unticked.
  const lacksService = services !== undefined && ticked.length === 0;

  return (
    <ConnectDialogFrame
      title={title}
      go={go}
      start={place && !lacksService ? withServices(place.url, ticked) : null}
      onClose={onClose}
    >
      <p>{intro}</p>
      <ConnectPlaceField places={connectTo.places} place={place} onPick={setValue} />
      {services && (
        <Label label={SERVICES_LABEL}>
          <CheckboxGroup
            aria-label={SERVICES_LABEL}
            options={services}
            value={ticked}
            onValueChange={setTicked}
          />
          {lacksService && (
            <StatusText tone="warning" size="xs">
              {NO_SERVICE}
            </StatusText>
          )}
        </Label>
      )}
      {place?.private && <StatusText size="xs">{PRIVATE_NOTE}</StatusText>}
      {notes.map((note) => (
        <StatusText key={note} size="xs">
          {note}
        </StatusText>
      ))}
    </ConnectDialogFrame>
  );
}

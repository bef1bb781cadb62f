/*
 * Shows the credentials table, the buttons that add or connect credentials, and the one dialog
 * that is open. useCredentialScreen holds which dialog that is: buttons and row actions ask it to
 * open one, and the rendering below follows its open value. useCredentialPlaces supplies the
 * places that the buttons pass on, and its read is also needed by the table. usePageConnect
 * decides whether connecting happens in this window or on the site's own pages in a new one.
 */
import { CredentialFormDialog } from '@velmora/app-shared/credentials/credential-form-dialog';
import { usePageConnect } from '@velmora/app-shared/credentials/page-connect-context';
import { SitePageLink } from '@velmora/app-shared/credentials/site-page-link';
import { useRefusalToast } from '@velmora/app-shared/toast/use-refusal-toast';
import { useWorkspaceConnectivity } from '@velmora/app-shared/layout/use-workspace-connectivity';
import { ListTable } from '@velmora/app-shared/list-table/list-table';
import {
  CREDENTIAL_ADD_LABEL,
  PAGE_CONNECT_LABEL,
  SITE_CONNECT_PATH,
} from '@velmora/core/credentials/account-connection';
import { CREDENTIAL_LIST_ADDRESS } from '@velmora/core/credentials/credential-requests';
import { isReconnectAct } from '@velmora/core/credentials/credential-row-acts';
import type { RowCall } from '@velmora/core/list-table/list-answer';
import { readOnlyReasonOf } from '@velmora/core/platform/offline-words';
import { useCredentialKinds } from '@velmora/hooks/credentials/use-credential-kinds';
import { useCredentialPlaces } from '@velmora/hooks/credentials/use-credential-places';
import { useCredentialScreen } from '@velmora/hooks/credentials/use-credential-screen';
import { useSitePages } from '@velmora/hooks/platform/platform-context';
import { Button } from '@velmora/ui/button/button';
import { DisabledTooltip } from '@velmora/ui/tooltip/disabled-tooltip';
import { useNavigate } from 'react-router';
import { AccountConnectButtons } from './account-connect-buttons';
import { AccountConnectDialog } from './account-connect-dialog';
import { FacebookConnectDialog } from './facebook-connect-dialog';
import { FacebookPageFormDialog } from './facebook-page-form-dialog';
import { InstallHint, RetiredGrantHint } from './landing-hints';
import { formStartOn, reconnectAddressOn } from './reconnect-address';

export function CredentialList() {
  const pageConnect = usePageConnect();
  // This one answer switches three things together: the button or link for Facebook pages, the
  // window in which a reconnect opens, and whether the credential form can open the Drive picker.
  const connectsHere = pageConnect === 'connect-dialog';
  const places = useCredentialPlaces();
  const screen = useCredentialScreen();
  const sitePages = useSitePages();
  const navigate = useNavigate();
  const { online } = useWorkspaceConnectivity();
  // The kinds are read here, so that a form opens with all its fields.
  useCredentialKinds();

  // Reconnecting is the only row action handled here, because it leads to another page. The rest
  // goes to the screen hook, which may open a dialog.
  const onAct = (call: RowCall) => {
    if (!isReconnectAct(call)) return screen.onAct(call);
    const address = sitePages.address(reconnectAddressOn(pageConnect, call.url));
    // The desktop program opens a new window, because the work of the AI agents on this computer stops when this window
    // is about to leave its page.
    window.open(address, connectsHere ? '_self' : '_blank', 'noopener');
  };

  // The state after a save and the state after closing are separate: reload refreshes, and close
  // only ends the dialog.
  const { open, close } = screen;
  // Shared by the dialogs that save something. The two connect dialogs get only close, since they
  // merely link to another page. onRefusedLate is for a refusal that arrives after the form was
  // closed and can no longer show it. The toast hook stands in this object because it must run on
  // each render, whether or not a form is open.
  const form = {
    afterSave: screen.reload,
    onClose: close,
    onRefusedLate: useRefusalToast(),
  };
  // Without connect dialogs the picker callback is undefined, so the credential form is not given
  // a way to navigate this window away.
  const credentialForm = {
    ...form,
    onOpenDrivePicker: connectsHere ? (path: string) => void navigate(path) : undefined,
  };

  // A null connectTo or saveTo means that the places are not known yet, and the buttons that need
  // them stay disabled. Adding also requires a connection, and the tooltip gives the reason. The
  // dialogs test open.kind, a single value, so at most one of them is rendered.
  return (
    <div className="space-y-4">
      <div className="flex flex-wrap items-center justify-end gap-2">
        <AccountConnectButtons
          accountConnectTo={places.accountConnectTo}
          placesRead={places.connectTo !== null}
          onOpen={screen.openAccountConnect}
        />
        {connectsHere ? (
          <Button
            variant="outline"
            disabled={places.connectTo === null}
            onClick={() => places.connectTo && screen.openConnect(places.connectTo)}
          >
            {PAGE_CONNECT_LABEL}
          </Button>
        ) : (
          <SitePageLink path={SITE_CONNECT_PATH}>{PAGE_CONNECT_LABEL}</SitePageLink>
        )}
        <DisabledTooltip content={readOnlyReasonOf(online)}>
          <Button
            disabled={!online || places.saveTo === null}
            data-test="credential-add"
            onClick={() => places.saveTo && screen.openNew(places.saveTo)}
          >
            {CREDENTIAL_ADD_LABEL}
          </Button>
        </DisabledTooltip>
      </div>
      <InstallHint accountConnectTo={places.accountConnectTo} />
      <RetiredGrantHint />
      <ListTable address={CREDENTIAL_LIST_ADDRESS} onAct={onAct} alsoNeeds={places.read} />

      {open.kind === 'new' && <CredentialFormDialog {...credentialForm} initial={null} ports={open.ports} />}
      {open.kind === 'form' && (
        <CredentialFormDialog
          {...credentialForm}
          initial={formStartOn(pageConnect, open.initial)}
          ports={open.ports}
        />
      )}
      {open.kind === 'page' && (
        <FacebookPageFormDialog {...form} name={open.name} brand={open.brand} ports={open.ports} />
      )}
      {open.kind === 'connect' && <FacebookConnectDialog connectTo={open.connectTo} onClose={close} />}
      {open.kind === 'account-connect' && (
        <AccountConnectDialog service={open.service} connectTo={open.connectTo} onClose={close} />
      )}
    </div>
  );
}

/*
 * Shows one Google account's file picker screen as `useDrivePicker` reports it. `DrivePickerView`
 * asks the page context whether picking can happen in this client and gives that flag to both the
 * hook and the body. The body then goes from loading, to an unusable answer, to a ready one. In
 * the ready case the answer's state decides between a control for picking and a sentence saying
 * why picking is not possible.
 */
import { usePageConnect } from '@velmora/app-shared/credentials/page-connect-context';
import { SitePageLink } from '@velmora/app-shared/credentials/site-page-link';
import { DRIVE_PICKER_OPEN } from '@velmora/core/credentials/drive-picker';
import {
  DRIVE_PICKER_CANNOT_OPEN,
  DRIVE_PICKER_FAILED,
  DRIVE_PICKER_IN_THE_BROWSER_LABEL,
  DRIVE_PICKER_LOADING,
  DRIVE_PICKER_NOT_FOUND,
  DRIVE_PICKER_ONE_FILE,
  DRIVE_PICKER_OPEN_AGAIN_LABEL,
  DRIVE_PICKER_OPEN_LABEL,
  DRIVE_PICKER_PICKED,
  DRIVE_PICKER_WHAT_IT_DOES,
  drivePickerWhyNot,
} from '@velmora/core/credentials/drive-picker-words';
import { type DrivePickerScreen, useDrivePicker } from '@velmora/hooks/credentials/use-drive-picker';
import { Button } from '@velmora/ui/button/button';
import { StatusText } from '@velmora/ui/form/status-text';
import { useLocation } from 'react-router';

/** The screen 「選擇雲端硬碟檔案」: which files of one Google account the AI agents may use. */
export function DrivePickerView({ credentialId, file }: { credentialId: string; file: string | null }) {
  // The hook must get the same flag as the body, so that it knows whether this client opens the
  // picker itself or shows a link to the browser.
  const opensHere = usePageConnect() === 'connect-dialog';
  const screen = useDrivePicker(credentialId, file, opensHere);
  return <DrivePickerBody screen={screen} opensHere={opensHere} />;
}

function DrivePickerBody({ screen, opensHere }: { screen: DrivePickerScreen; opensHere: boolean }) {
  const { body } = screen;
  if (body.kind === 'loading') return <StatusText role="status">{DRIVE_PICKER_LOADING}</StatusText>;
  // Any kind besides loading, ready and `not_found` falls to the general text. After this return,
  // `answer` and `state` exist on `body`.
  if (body.kind !== 'ready')
    return <p>{body.kind === 'not_found' ? DRIVE_PICKER_NOT_FOUND : DRIVE_PICKER_CANNOT_OPEN}</p>;

  const { answer, state } = body;
  return (
    <div className="flex max-w-2xl flex-col items-start gap-4">
      {answer.account && <StatusText>{answer.account}</StatusText>}
      {state === DRIVE_PICKER_OPEN ? (
        <>
          <p>{answer.file ? DRIVE_PICKER_ONE_FILE : DRIVE_PICKER_WHAT_IT_DOES}</p>
          {opensHere ? <PickHere screen={screen} /> : <PickInTheBrowser />}
        </>
      ) : (
        <p>{drivePickerWhyNot(state)}</p>
      )}
    </div>
  );
}

/**
 * The failure line and the picked list are independent: files picked earlier stay listed if a
 * later opening fails.
 */
function PickHere({ screen: { picked, busy, failed, open } }: { screen: DrivePickerScreen }) {
  return (
    <>
      <Button variant="outline" disabled={busy} onClick={() => void open()}>
        {picked.length > 0 ? DRIVE_PICKER_OPEN_AGAIN_LABEL : DRIVE_PICKER_OPEN_LABEL}
      </Button>
      {failed && (
        <StatusText tone="error" role="alert">
          {DRIVE_PICKER_FAILED}
        </StatusText>
      )}
      {picked.length > 0 && (
        <div>
          <p>{DRIVE_PICKER_PICKED}</p>
          <ul className="mt-1 list-disc pl-5 wrap-anywhere">
            {picked.map(({ id, name }) => (
              <li key={id}>{name}</li>
            ))}
          </ul>
        </div>
      )}
    </>
  );
}

function PickInTheBrowser() {
  // The query must go along with the path, because the tab reads the requested file from it.
  // Without it, the browser would open the picker for no particular file.
  const { pathname, search } = useLocation();
  return (
    <SitePageLink variant="link" path={pathname + search}>
      {DRIVE_PICKER_IN_THE_BROWSER_LABEL}
    </SitePageLink>
  );
}

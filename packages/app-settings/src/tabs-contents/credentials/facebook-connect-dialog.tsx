/*
 * Lets the person choose where a new Facebook page will belong and then start the connection.
 * `useConnectPlace` holds the choice, the place field changes it, and the chosen place supplies
 * the address that the frame starts from. The choice also decides whether the note about private
 * pages is shown.
 */
import type { CredentialConnectTo } from '@velmora/core/credentials/credential-requests';
import { StatusText } from '@velmora/ui/form/status-text';
import { ConnectDialogFrame } from './connect-dialog-frame';
import { ConnectPlaceField, useConnectPlace } from './connect-place-field';

const INTRO = '連結時會跳到 Facebook 讓你選要授權的粉專。授權後會自動把粉專和它底下的 Instagram 帳號帶回來。';
const PRIVATE_NOTE =
  '連結成私人的粉專，一開始就開放給「所有私人工作流」：你自己的私人工作流都能使用它。不想開放時，請在它的「權限」分頁拿掉「所有私人工作流」。';
/**
 * Each text is also its React key below, so no two notes may be equal.
 */
const NOTES = [
  '只有粉專的管理員能授權。完成後會回到憑證頁面。',
  '已經連結過的粉專不會搬到別的地方，也不會換擁有者；只有你對它有「編輯」權限時，才會更新它的資料並重新啟用。',
];

export interface FacebookConnectDialogProps {
  connectTo: CredentialConnectTo;
  onClose(): void;
}

/** Asks for the place of a new page, on a client that runs on the site's own pages. */
export function FacebookConnectDialog({ connectTo, onClose }: FacebookConnectDialogProps) {
  // While there is no place, `start` is null and the private note stays hidden.
  const { place, setValue } = useConnectPlace(connectTo);
  return (
    <ConnectDialogFrame
      title="連結 Facebook 粉專"
      go="用 Facebook 連結"
      start={place?.url ?? null}
      onClose={onClose}
    >
      <p>{INTRO}</p>
      <ConnectPlaceField places={connectTo.places} place={place} onPick={setValue} />
      {place?.private && <StatusText size="xs">{PRIVATE_NOTE}</StatusText>}
      {NOTES.map((note) => (
        <StatusText key={note} size="xs">
          {note}
        </StatusText>
      ))}
    </ConnectDialogFrame>
  );
}

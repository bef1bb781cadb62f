import { earlyIds } from '@velmora/core/http/early-ids';
import type { Clipboard, FileDownload, PlatformInterfaces } from '@velmora/core/platform/platform-interfaces';
import { createContext, useContext, useMemo } from 'react';

/** The features of the client, such as the clipboard. Components read them with the hooks below. */
export const PlatformContext = createContext<PlatformInterfaces>({});

type Member = keyof PlatformInterfaces;

/** Throws if the client does not provide the feature. That is a programming error, so people never see the message. */
function useMember<Name extends Member>(hook: string, name: Name): NonNullable<PlatformInterfaces[Name]> {
  const member = useContext(PlatformContext)[name];
  if (!member) throw new Error(`${hook}() needs a PlatformContext with ${name}.`);
  return member;
}

function useOptionalMember<Name extends Member>(name: Name): NonNullable<PlatformInterfaces[Name]> | null {
  return useContext(PlatformContext)[name] ?? null;
}

export const useSitePages = () => useMember('useSitePages', 'sitePages');
export const useAskToConfirm = () => useMember('useAskToConfirm', 'askToConfirm');
export const useAlertBox = () => useMember('useAlertBox', 'alertBox');
export const useLocalMemory = () => useMember('useLocalMemory', 'localMemory');
export const useLinkOpening = () => useMember('useLinkOpening', 'linkOpening');
export const useFileUpload = () => useMember('useFileUpload', 'fileUpload');
export const usePictureWork = () => useMember('usePictureWork', 'pictureWork');
export const useCurrentTimeZone = () => useMember('useCurrentTimeZone', 'currentTimeZone');
export const useKeptPictures = () => useMember('useKeptPictures', 'keptPictures');

/** A link to something that the site has not created yet is copied once it has its address. */
export function useClipboard(): Clipboard {
  const clipboard = useMember('useClipboard', 'clipboard');
  return useMemo(
    () => ({
      writeText(text) {
        const link = earlyIds.withSiteIds(text, undefined);
        // Browsers only allow writing to the clipboard during the press, so nothing else is awaited.
        if (!(link instanceof Promise)) return clipboard.writeText(link.address);
        return link.then(
          ({ address }) => clipboard.writeText(address),
          () => false,
        );
      },
    }),
    [clipboard],
  );
}

/** For saving files that were created on the device. */
export function useFileDownload(): FileDownload {
  const download = useContext(PlatformContext).fileDownload;
  if (!download || !('save' in download)) {
    throw new Error('useFileDownload() needs a PlatformContext with the whole fileDownload.');
  }
  return download;
}

/** For saving files that are stored on the site. */
export const useSiteFileDownload = () => useMember('useSiteFileDownload', 'fileDownload');

export const useOptionalSiteFileDownload = () => useOptionalMember('fileDownload');
export const useOptionalLocalMemory = () => useOptionalMember('localMemory');
export const useOptionalFolderPicking = () => useOptionalMember('folderPicking');
export const useOptionalThisComputer = () => useOptionalMember('thisComputer');
export const useOptionalBuiltInBrowser = () => useOptionalMember('builtInBrowser');
export const useOptionalLocalFolderActions = () => useOptionalMember('localFolderActions');
export const useOptionalSoundPlaying = () => useOptionalMember('soundPlaying');
export const useOptionalVoiceRecording = () => useOptionalMember('voiceRecording');
export const useOptionalDrivePicking = () => useOptionalMember('drivePicking');
export const useOptionalCurrentTimeZone = () => useOptionalMember('currentTimeZone');

import { WorkspacePageContext } from '@velmora/shell/services/workspace-page-context';
import { useContext } from 'react';

/** Where the site keeps its pictures. Outside a workspace page, messages draw no pictures at all. */
export const usePictureAddresses = () => useContext(WorkspacePageContext)?.pageData.pictureAddresses;

import { WorkspacePageContext } from '@velmora/shell/services/workspace-page-context';
import { useContext } from 'react';

/**
 * The addresses from which pictures may be shown. Outside a workspace page, the text of a message shows no pictures.
 */
export const usePictureAddresses = () => useContext(WorkspacePageContext)?.pageData.pictureAddresses;

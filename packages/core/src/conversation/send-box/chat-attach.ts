/*
 * Defines what the ordinary and the AI send box let a person attach, each as a request for the
 * asset picker and a matching `accept` string.
 */
import type { AssetPickRequest } from '../../asset-picker/asset-pick-request';
import { IMAGE_FILE_ACCEPT } from '../../media-file/picture-file-kinds';
import { AI_READABLE_FILE_EXTENSIONS, AI_READABLE_FILE_TYPES } from './ai-readable-files';

/** What can be attached in a send box. */
export interface ChatAttach {
  request: Omit<AssetPickRequest, 'most' | 'room'>;
  accept: string;
}

export const SEND_BOX_ATTACHMENT_ACCEPT = `${IMAGE_FILE_ACCEPT},.pdf,.doc,.docx,.xls,.xlsx,.ppt,.pptx,.txt,.zip,.rar`;

/**
 * Built from the same table as `fileTypes` below, so a new readable type reaches both. Unlike the
 * list above, it has no archives but includes `.csv` and `.md`.
 */
export const AI_SEND_BOX_ATTACHMENT_ACCEPT = [IMAGE_FILE_ACCEPT, ...AI_READABLE_FILE_EXTENSIONS].join(',');

export const CHAT_ATTACH: ChatAttach = {
  request: { words: 'file', kinds: ['image', 'file'] },
  accept: SEND_BOX_ATTACHMENT_ACCEPT,
};

export const AI_CHAT_ATTACH: ChatAttach = {
  request: { ...CHAT_ATTACH.request, fileTypes: AI_READABLE_FILE_TYPES },
  accept: AI_SEND_BOX_ATTACHMENT_ACCEPT,
};

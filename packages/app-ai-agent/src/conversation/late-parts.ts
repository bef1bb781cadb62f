// The parts of the tab that are only needed for an open conversation. The program starts on an empty draft, so they
// load after its first paint.

export { BrowserReports } from '@velmora/app-shared/ai-agent/built-in-browser/browser-reports';
export { BrowserMenu } from '@velmora/app-shared/ai-agent/built-in-browser/browser-menu';
export { AiSidePanel } from '@velmora/app-shared/ai-agent/side-panel/ai-side-panel';
export { ChatLightbox } from '@velmora/app-shared/conversation/attachments/chat-lightbox';

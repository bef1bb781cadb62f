import '@velmora/ui/theme.css';

// Chromium picks the forms of Han letters by the document's language.
document.documentElement.lang = 'zh-Hant';

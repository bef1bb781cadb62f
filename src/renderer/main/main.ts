import '@velmora/ui/theme.css';

export type AspectRatioMode = 'current' | 'free' | '1:1' | '4:3' | '3:4' | '16:9' | '9:16';

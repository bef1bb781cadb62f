import { defineFeature } from '../../kit/feature';
import { conversationStreams } from './streams';

export default defineFeature({ streams: conversationStreams });

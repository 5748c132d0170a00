import { firstFrameOf, paintFirstFrame } from './frame/root/first-frame';

// Runs while the document is still being read, before there is anything to see.
paintFirstFrame(firstFrameOf(location.hash));

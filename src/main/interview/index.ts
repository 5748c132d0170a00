export {
  fileNativeEndJournal,
  type NativeEndIntent,
  type NativeEndJournal,
} from './native-end-journal';
export { askBriefly, type ShortReply } from './short-reply';

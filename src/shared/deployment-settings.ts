/**
 * What a deployment sets that has no place in the build configuration.
 * Change them here; nothing else names them.
 */

/** The system files permissions and the keychain entry under it, so it must never change. */
export const APP_ID = 'example.quorvel.desktop';

/** Where development builds load their pages from: at a port that no common tool uses. */
export const DEV_ORIGIN = 'http://127.0.0.1:5391';

/** The product's server on a developer's machine. `npm start` starts the local one there. */
const DEV_SERVER = 'http://127.0.0.1:5390';
export const DEV_API_BASE = `${DEV_SERVER}/api/v1`;

/** The feed that development builds ask for updates. */
export const DEFAULT_UPDATE_FEED = `${DEV_SERVER}/updates`;

/** The product's website. */
export const WEBSITE = 'https://quorvel.example';
export const TERMS_URL = `${WEBSITE}/terms`;
export const PRIVACY_URL = `${WEBSITE}/privacy`;
export const DOWNLOAD_PAGE_URL = `${WEBSITE}/download`;

/** Opened for an update that names no address of its own. */
export const UPDATE_DOWNLOAD_PAGE_FALLBACK = WEBSITE;

/** The website's filing number, which the About page shows once there is one. */
export const FILING_NUMBER: string = '';

/** The support chat and the two user groups. The feedback centre shows each as a code to scan. */
export const SUPPORT_CHAT_URL = `${WEBSITE}/support`;
export const CAMPUS_GROUP_URL = `${WEBSITE}/groups/campus`;
export const SOCIAL_GROUP_URL = `${WEBSITE}/groups/social`;

/** WeChat's open platform: the one outside origin that may show inside a window of ours. */
export const WECHAT_FRAME_ORIGIN = 'https://open.weixin.qq.com';

/** The open platforms of Alipay and Douyin, whose pages open in the system's browser. */
export const ALIPAY_AUTHORIZE_ORIGIN = 'https://openauth.alipay.com';
export const DOUYIN_AUTHORIZE_ORIGIN = 'https://open.douyin.com';

/**
 * The registered name of the company that answers for what the product's models write.
 * Dormant: nothing shows it.
 */
export const AIGC_PROVIDER = 'Quorvel';

/**
 * Ends the UID of every exported calendar event. It never changes, also not with the website:
 * calendars would take each round for a new one.
 */
export const CALENDAR_UID_DOMAIN = 'quorvel.example';

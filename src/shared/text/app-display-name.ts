export const APP_DISPLAY_NAME = 'Quorvel 栖答';

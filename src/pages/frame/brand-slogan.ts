/** The product's own line, the same in every language. */
export const BRAND_SLOGAN = '咸鱼翻身，一跃上岸';

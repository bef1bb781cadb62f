/** The walk puts a number in place of the # and so types each text only once. */
export const TYPED_TEXTS = ['第#號包裹放在櫃台', '請帶#份早餐來', '訂了#本新書', '下週搬#張桌子'];

export const TYPED_TEXT = new RegExp(TYPED_TEXTS.map((text) => text.replace('#', '\\d+')).join('|'));

/** Why a web page doesn't open though its address is in order. */
export const pageUnreachable = '网页暂时无法访问，请稍后重试'

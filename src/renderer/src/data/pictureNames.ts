/** The product pictures. The file of each is `pictures/NAME.png`. */
export type PictureName = '12924';

// The landscape behind the headers of the profile and of the vocabulary, and the fox that studies there.
import { FOX_COLORS, foxHead } from './fox.ts'
import type { Picture } from './pictures.ts'

/**
 * The origin is at the foot of the trunk, so (x, y) is where the tree stands and `size` makes it
 * grow upwards. The crown ends 70 units above, so a size of 1.45 makes it about 101 high. Light
 * circles lie over the dark ones and to their left, which puts the shade on the right. The colours
 * are read by position: dark, then light.
 */
const tree = (x: number, y: number, size: number, [dark, light]: readonly string[]) => `
  <g transform="translate(${x} ${y}) scale(${size})">
    <path d="M-3 2 L-2 -30 H2 L3 2 Z" fill="#9a7650"/>
    <circle cx="-14" cy="-32" r="16" fill="${dark}"/><circle cx="14" cy="-33" r="17" fill="${dark}"/>
    <circle cx="0" cy="-50" r="20" fill="${dark}"/><circle cx="0" cy="-32" r="15" fill="${dark}"/>
    <circle cx="-5" cy="-54" r="13" fill="${light}"/><circle cx="-17" cy="-36" r="9" fill="${light}"/>
  </g>`

/**
 * Stands on (x, y) in the same way, about 28 units wide at size 1; the paler path is its lit top.
 */
const stone = (x: number, y: number, size: number) => `
  <g transform="translate(${x} ${y}) scale(${size})">
    <path d="M-14 0 C-14 -10 -6 -14 2 -13 C10 -12 15 -6 14 0 C6 3 -6 3 -14 0 Z" fill="#b4bab0"/>
    <path d="M-10 -6 C-8 -12 4 -13 8 -8 C2 -9 -4 -8 -10 -6 Z" fill="#dcdfd4"/>
  </g>`

/**
 * The place in the list decides the colour: indexes 0, 3, 6 and so on are pink and the others
 * nearly white. Inserting a place therefore recolours those after it.
 */
const flowers = (places: readonly (readonly [number, number])[]) =>
  places
    .map(
      ([x, y], index) =>
        `<circle cx="${x}" cy="${y}" r="3.6" fill="${index % 3 ? '#fffdf4' : '#ffd3dc'}"/><circle cx="${x}" cy="${y}" r="1.4" fill="#f6c445"/>`,
    )
    .join('')

/**
 * For the near trees; dark comes first, as `tree` expects.
 */
const GREEN = ['#6fae62', '#94c877']
/**
 * Paler, for the small trees at half size or less that `valley` sets on the far bank, so they seem
 * further off.
 */
const FAR_GREEN = ['#93c594', '#aed6a3']
const BLOSSOM = ['#f5b5c4', '#fdd5dd']

/** 824 units wide. The middle of the water lies at 0, and the sky reaches up as far as it is asked. */
const valley = (top: number, bottom: number) => `
  <linearGradient id="sky" x1="0" y1="0" x2="0" y2="1">
    <stop stop-color="#bde3f8"/><stop offset=".65" stop-color="#e6f5f8"/><stop offset="1" stop-color="#fbf6df"/>
  </linearGradient>
  <linearGradient id="water" x1="0" y1="0" x2="0" y2="1">
    <stop stop-color="#b5e6ea"/><stop offset="1" stop-color="#6fc3d8"/>
  </linearGradient>
  <rect y="${top}" width="824" height="${-top - 40}" fill="url(#sky)"/>
  <path d="M500 -60 C570 -80 604 -118 630 -142 Q648 -148 666 -142 C696 -114 740 -80 824 -66 V-40 H500 Z" fill="#b3cfe2"/>
  <path d="M607 -119 L630 -142 Q648 -148 666 -142 L690 -120 L673 -123 L662 -113 L649 -124 L635 -113 L624 -123 Z" fill="#f8fbfd"/>
  <path d="M0 -96 C70 -124 140 -112 210 -88 C290 -62 340 -84 420 -80 C520 -74 560 -60 650 -72 C720 -82 780 -96 824 -90 V0 H0 Z" fill="#b9dcc0"/>
  ${tree(226, -58, 0.5, FAR_GREEN)}${tree(256, -56, 0.38, FAR_GREEN)}${tree(560, -50, 0.42, FAR_GREEN)}
  <path d="M0 -66 C100 -84 190 -62 290 -54 C420 -44 520 -60 620 -56 C700 -52 770 -70 824 -64 V${bottom} H0 Z" fill="#b7dc8d"/>
  <path d="M0 -22 C120 -36 220 -16 340 -20 C480 -24 560 -34 680 -34 C740 -34 790 -40 824 -38 V40 H0 Z" fill="#e9e6b8"/>
  <path d="M0 -17 C120 -30 220 -11 340 -15 C480 -19 560 -29 680 -29 C740 -29 790 -35 824 -33 V50 H0 Z" fill="url(#water)"/>
  <path d="M150 -6 h52 M372 4 h70 M600 -14 h44 M300 20 h34" stroke="#fff" stroke-width="3" stroke-linecap="round" opacity=".45"/>
  <path d="M0 22 C90 12 170 30 280 36 C400 42 500 30 600 18 C690 6 760 2 824 6 V${bottom} H0 Z" fill="#a9d37a"/>
  <path d="M0 66 C140 48 260 76 420 74 C580 72 690 44 824 50 V${bottom} H0 Z" fill="#bddd8e"/>
  ${stone(206, 33, 1)}${stone(230, 37, 0.6)}${stone(596, 22, 0.85)}${stone(120, -22, 0.6)}
  ${flowers([
    [40, 46],
    [62, 56],
    [172, 52],
    [318, 56],
    [560, 46],
    [640, 36],
    [770, 28],
    [796, 40],
  ])}`

/**
 * The arguments of `valley` repeat the viewBox: it starts at -224 and ends at -224 + 340 = 116. If
 * they differ, the sky or the meadow stops short of the edge or runs past it. The sky's height is
 * -top - 40, here 184, so `top` has to lie above -40. The large trees follow the valley, because
 * they stand in front of all of it.
 */
const profileCreek = `<svg viewBox="0 -224 824 340">
  ${valley(-224, 116)}
  ${tree(96, -46, 0.9, GREEN)}${tree(38, -36, 1.45, BLOSSOM)}${tree(752, -46, 0.8, GREEN)}${tree(802, -42, 1.2, GREEN)}
</svg>`

// Nothing tall stands on the left, where the header's words are.
const vocabularyCreek = `<svg viewBox="0 -348 824 477">
  ${valley(-348, 129)}
  ${tree(800, -40, 1.5, BLOSSOM)}
</svg>`

/**
 * The body below is drawn by hand, while its head comes from `foxHead`; taking the shared colours
 * keeps the two alike. The head's transform brings its point (256, 350) to (222, 156) at a scale
 * of 0.42, which is where the neck meets it, so a new scale has to go into the offsets too.
 */
const { fur, shade, cream, paw } = FOX_COLORS

/** The application cuts it into limbs along fixed outlines, so each part has to stay where it is. */
const foxAtCards = `<svg viewBox="0 0 400 300">
  <ellipse cx="196" cy="289" rx="86" ry="8" fill="#94c46a"/>
  <path fill="${fur}" d="M262 226 C280 224 282 206 281 192 C280 174 292 162 308 156 C324 180 326 212 316 236 C306 258 280 262 263 250 Z"/>
  <path fill="${shade}" opacity=".5" d="M263 250 C280 262 306 258 316 236 C302 250 280 250 263 242 Z"/>
  <path fill="${cream}" d="M281 188 C282 173 293 162 308 156 C316 168 320 181 321 194 L311 187 L303 196 L294 186 Z"/>
  <path fill="${fur}" d="M204 150 H242 C252 172 246 190 250 202 C266 218 266 244 258 262 C264 276 254 286 236 286 H196 C172 286 170 240 196 190 Z"/>
  <ellipse cx="216" cy="236" rx="24" ry="38" fill="${cream}"/>
  <ellipse cx="254" cy="282" rx="18" ry="8" fill="${paw}"/><ellipse cx="190" cy="282" rx="18" ry="8" fill="${paw}"/>
  <path d="M198 168 L148 167" stroke="${fur}" stroke-width="23" stroke-linecap="round"/>
  <ellipse cx="143" cy="166" rx="17" ry="13.5" fill="${paw}"/>
  <path d="M246 170 Q253 183 242 186" fill="none" stroke="${shade}" stroke-width="20" stroke-linecap="round"/>
  <ellipse cx="236" cy="184" rx="17" ry="14" fill="${paw}"/>
  <g transform="translate(${222 - 256 * 0.42} ${156 - 350 * 0.42}) scale(.42)">${foxHead({ eyes: 'down' })}</g>
</svg>`

/**
 * Each size is its viewBox times one factor: 1.75 for the profile, 1 for the vocabulary header and
 * 1.5 for the fox. A new size should keep the proportions, or the drawing won't fill its picture.
 * The drawings are complete strings already, and `draw` just hands them over.
 */
export const CREEK_PICTURES: readonly Picture[] = [
  { file: 'profile/creek-daylight.webp', width: 1442, height: 595, draw: () => profileCreek },
  { file: 'vocabulary/header-creek.png', width: 824, height: 477, draw: () => vocabularyCreek },
  { file: 'vocabulary/fox-ground-cards.png', width: 600, height: 450, draw: () => foxAtCards },
]

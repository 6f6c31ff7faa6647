// The things and animals of the course's pictures, each in a square of 100 units.
import { foxHead, type FoxPose } from '../fox.ts'
import { at, blob, box, dot, group, label, line, oval, PAINT, turned } from './shapes.ts'

/**
 * The drawings below are built as the module loads, so one that contains another has to come after
 * it, as `map` comes after `pin` and `suitcase` after `star`.
 */
const { white, paper, sand, wood, bark, ink, stone, slate, gold, orange, red, brick, pink } = PAINT
const { lime, green, pine, ice, sky, blue, navy, violet } = PAINT

/**
 * The head comes in the fox's 512 units. A quarter of its middle, 256, is 64, and moving it 14 to
 * the left puts it at 50.
 */
export const face = (pose: FoxPose = {}) => at(-14, 0, 0.25, foxHead(pose))

/**
 * More than one character gets the smaller type. The text is centred at y 43, the middle of the
 * body from 12 to 74, not of the whole square. The tail starts inside the body, so no seam shows.
 */
export const bubble = (text: string, fill: string) =>
  group(
    box(4, 12, 92, 62, 24, fill),
    blob('M24 68 L20 92 L48 70 Z', fill),
    label(text, 50, 43, text.length > 1 ? 34 : 44, white),
  )

/**
 * The plate runs from 6 to 94, so its middle and that of the text are both at 50.
 */
export const tile = (text: string, fill: string, color = white) =>
  box(6, 6, 88, 88, 22, fill) + label(text, 50, 50, 64, color)

/**
 * The two halves mirror each other about x 50; a point moved on one side needs its partner moved
 * too.
 */
export const heart =
  blob('M50 88 C10 62 4 42 10 28 C18 10 42 12 50 32 C58 12 82 10 90 28 C96 42 90 62 50 88 Z', red) +
  line('M22 36 Q24 27 32 26', pink, 5)

/**
 * Half of the wide stroke falls outside the path, so the star is 4.5 units larger all round than
 * its points say, and its tips come out blunt.
 */
export const star = blob(
  'M50 10 L62 37 L91 40 L69 60 L75 88 L50 74 L25 88 L31 60 L9 40 L38 37 Z',
  gold,
  9,
)

/**
 * The midrib starts outside the blade and so makes the stalk as well. Each side vein begins on it:
 * at x 34 the midrib is at about y 67.
 */
export const leaf = group(
  blob('M14 86 C6 40 40 12 90 12 C92 62 62 92 14 86 Z', lime),
  line('M6 94 L66 36 M34 67 L34 46 M46 55 L66 57', pine),
)

/**
 * The cover comes first and shows as a rim below the pages. Both pages share the fold from (50,
 * 25) to (50, 80), so it has to move in both. The bookmark is last, to lie over the page.
 */
export const openBook = group(
  blob('M4 30 L4 84 Q28 78 50 88 Q72 78 96 84 L96 30 Z', blue),
  blob('M11 20 Q32 13 50 25 L50 80 Q32 69 11 75 Z', paper),
  blob('M89 20 Q68 13 50 25 L50 80 Q68 69 89 75 Z', sand),
  line('M41 38 Q31 32 19 34 M41 50 Q31 44 19 46 M41 62 Q31 56 19 58', sand, 3.5),
  line('M59 38 Q69 32 81 34 M59 50 Q69 44 81 46 M59 62 Q66 58 73 58', wood, 3.5),
  blob('M72 16 L80 16 L80 40 L76 36 L72 40 Z', red, 2),
)

/**
 * The base is drawn last and hides the lower edge of the glass, whose stroke reaches just past the
 * base's top at 73.
 */
export const bulb = group(
  line('M12 24 L19 29 M88 24 L81 29 M6 52 L14 50 M94 52 L86 50', orange, 5),
  blob('M50 10 C82 10 86 46 68 60 L64 72 L36 72 L32 60 C14 46 18 10 50 10 Z', gold),
  line('M41 42 L50 50 L59 42 M50 50 L50 71', paper),
  box(36, 73, 28, 18, 7, slate),
)

/**
 * The cradle's curve is lowest at y 74.5, and the stem starts at 76; with strokes 7 wide and round
 * ends the two join without a gap.
 */
export const microphone = group(
  line('M22 46 C22 84 78 84 78 46 M50 76 L50 90 M35 91 L65 91', slate, 7),
  box(33, 6, 34, 58, 17, violet),
  line('M42 24 L58 24 M42 34 L58 34 M42 44 L58 44', white, 3.5),
)

/**
 * Drawn upright, where plain boxes will do, and then turned, which brings the point to the lower
 * left. Upright it runs from -4 to 102, but the turn brings it back inside the square. The gold
 * shaft covers the rubber's lower corners, and the grey band covers the seam between them.
 */
export const pencil = turned(
  42,
  50,
  50,
  box(38, -4, 24, 24, 7, pink),
  box(38, 14, 24, 60, 0, gold),
  box(54, 14, 8, 60, 0, orange),
  box(38, 11, 24, 7, 0, stone),
  blob('M39 75 L61 75 L50 100 Z', sand, 2),
  blob('M46 92 L54 92 L50 102 Z', ink, 2),
)

/**
 * The paper is inset by 6 on each side, which leaves an even border.
 */
export const sheet = box(16, 8, 68, 86, 10, sand) + box(22, 14, 56, 74, 6, paper)
/**
 * Shares the square of `sheet`, so it can be laid on top without being moved.
 */
export const tick = line('M30 53 L45 67 L71 36', green, 10)

/**
 * The second arrow is the first after half a turn about the middle: each point (x, y) becomes (100
 * - x, 100 - y), as the tip at (88, 12) becomes (12, 88). An edit to one needs the same edit to
 * the other.
 */
export const circlingArrows = group(
  line('M17 42 A34 34 0 0 1 75 27', green, 12),
  blob('M88 12 L89 42 L60 38 Z', green),
  line('M83 58 A34 34 0 0 1 25 73', blue, 12),
  blob('M12 88 L11 58 L40 62 Z', blue),
)

/**
 * The chimney comes first, so the roof hides its foot. The roof reaches down to 50 over walls that
 * start at 44, which closes the join.
 */
export const house = group(
  box(66, 14, 11, 24, 2, bark),
  box(18, 44, 64, 46, 5, sand),
  blob('M6 50 L50 13 L94 50 Z', red, 6),
  box(28, 62, 19, 28, 4, bark),
  box(56, 62, 17, 15, 3, sky),
)

/**
 * The ears go behind the head, which hides their lower ends, while their pink insides are added
 * after it. The eyes lie 18 units to either side of the middle.
 */
export const cat = group(
  blob('M14 46 L14 12 L44 28 Z', slate, 7),
  blob('M86 46 L86 12 L56 28 Z', slate, 7),
  oval(50, 56, 43, 34, slate),
  blob('M19 33 L19 21 L30 27 Z', pink),
  blob('M81 33 L81 21 L70 27 Z', pink),
  oval(50, 71, 19, 14, paper),
  ...[32, 68].map((x) => dot(x, 51, 8, gold) + oval(x, 51, 3, 6, ink)),
  oval(50, 64, 5, 3.5, pink),
  line('M41 73 Q47 77 50 70 Q53 77 59 73', ink, 2.5),
)

/**
 * Tail and back fin come before the body, so their inner ends disappear beneath it. The fish looks
 * to the left.
 */
export const fish = group(
  blob('M68 50 L94 28 Q88 50 94 72 Z', blue, 5),
  blob('M34 28 Q50 10 62 32 Z', blue),
  oval(41, 51, 37, 26, sky),
  line('M36 34 Q46 51 36 68 M54 42 Q59 51 54 60', blue, 3.5),
  dot(22, 46, 5, ink),
)

/**
 * Looks to the right. The near wing is laid over body and belly, and the eye and beak follow, so
 * that nothing covers them.
 */
export const swallow = group(
  blob('M36 58 L4 62 L22 66 L8 82 L44 68 Z', navy),
  blob('M28 62 Q50 40 70 40 Q86 38 86 52 Q80 76 50 72 Z', navy),
  blob('M40 69 Q62 58 80 58 Q70 77 40 69 Z', paper, 2),
  blob('M62 50 Q54 16 20 12 Q34 30 40 58 Z', blue),
  oval(80, 56, 6, 4.5, red),
  blob('M86 46 L97 50 L86 53 Z', gold, 2),
  dot(77, 47, 2.6, white),
)

/**
 * Each curl is a sand dot with a slightly smaller white one 2 units above it, drawn as a pair. A
 * later curl's shadow therefore falls on the white of earlier ones; with all the sand dots first,
 * only the outer rim would remain. The last pair fills the hole in the ring. The ears turn about
 * their own middles, and the middle tuft sits 3 units higher than its neighbours.
 */
export const lamb = group(
  line('M34 72 L33 92 M46 74 L46 93 M66 74 L66 93 M78 70 L79 91', bark, 6),
  ...[
    [40, 44],
    [56, 38],
    [73, 42],
    [83, 55],
    [74, 68],
    [56, 70],
    [39, 66],
    [58, 54],
  ].map(([x, y]) => dot(x!, y! + 2, 15, sand) + dot(x!, y!, 14.5, white)),
  turned(25, 8, 42, oval(8, 42, 5, 10, wood)),
  turned(-35, 43, 41, oval(43, 41, 5, 10, wood)),
  oval(25, 46, 16, 18, sand),
  ...[15, 25, 35].map((x) => dot(x, x === 25 ? 26 : 29, 8, white)),
  dot(18, 45, 2.4, ink),
  dot(31, 45, 2.4, ink),
  oval(24, 53, 3, 2, brick),
  line('M20 57 Q24 60 28 57', brick, 1.5),
)

/** Seen from the side, looking to the left. */
export const capybara = group(
  line('M42 76 L42 90 M78 76 L78 90', bark, 11),
  oval(60, 59, 35, 27, wood),
  dot(47, 21, 6, bark),
  blob('M12 32 Q30 20 50 24 Q64 34 56 54 Q40 64 14 56 Q4 46 12 32 Z', wood),
  blob('M12 32 Q16 29 21 28 Q27 42 22 57 L14 56 Q4 46 12 32 Z', bark),
  dot(13, 37, 2, ink),
  line('M31 36 Q35 32 39 36 M12 50 Q19 53 25 49', ink, 2.4),
  oval(41, 46, 5.5, 3.5, pink),
  line('M70 46 L75 49 M78 55 L83 58 M66 56 L71 59', bark, 2),
)

/**
 * The point is at (50, 94), which matters to whoever places it by its tip.
 */
export const pin = group(
  blob('M50 94 C20 60 18 50 18 38 C18 -2 82 -2 82 38 C82 50 80 60 50 94 Z', red),
  dot(50, 38, 13, white),
)

/**
 * The middle panel is laid over the sheet between the folds at 35 and 65. `line` sets no dashes
 * itself, so it inherits them from the group; round ends turn each dash of 1 unit into a dot. The
 * pin's tip lands at 54 + 0.46 * 50 = 77 and 4 + 0.46 * 94, about 47, near the end of the trail.
 */
export const map = group(
  blob('M5 26 L35 18 L65 26 L95 18 L95 80 L65 88 L35 80 L5 88 Z', lime),
  blob('M35 18 L65 26 L65 88 L35 80 Z', green, 1),
  line('M6 44 Q24 34 38 44 T64 72 T94 66', sky, 6),
  `<g stroke-dasharray="1 7">${line('M16 76 Q34 76 46 60 T76 50', white, 4.5)}</g>`,
  at(54, 4, 0.46, pin),
)

/**
 * The boards cover the post, and point opposite ways.
 */
export const signpost = group(
  box(44, 6, 11, 88, 4, bark),
  blob('M24 16 L78 16 L92 29 L78 42 L24 42 Z', green, 5),
  blob('M76 51 L22 51 L8 63 L22 75 L76 75 Z', gold, 5),
  line('M35 29 L70 29 M30 63 L65 63', white, 5),
)

/** Running to the right. */
export const train = group(
  line('M2 84 L98 84', slate, 3),
  line('M26 28 L34 18 L26 12 M20 12 L38 12', slate, 2.5),
  ...[17, 31, 66, 80].map((x) => dot(x, 76, 7, navy) + dot(x, 76, 2.5, stone)),
  blob('M6 30 L66 30 Q92 34 95 66 L95 73 L6 73 Z', blue, 5),
  box(3.5, 59, 93, 6, 0, white),
  ...[11, 29, 47].map((x) => box(x, 38, 13, 15, 3, ice)),
  blob('M68 39 Q81 41 86 52 L68 52 Z', ice),
  dot(91, 69, 3, gold),
)

/**
 * A wheel is a pale disc on a dark one, which leaves a tyre of 5.5 units. The discs are opaque, so
 * the frame has to follow them. Its strokes meet at the hubs, (22, 65) and (78, 65), and at (50,
 * 65).
 */
export const bicycle = group(
  ...[22, 78].map((x) => dot(x, 65, 20, slate) + dot(x, 65, 14.5, ice)),
  line('M22 65 L38 38 L68 38 L50 65 L22 65 M36 30 L50 65 M78 65 L64 24', red, 5),
  line('M28 28 L44 28 M58 22 L72 22', ink, 6),
)

/**
 * One seam and one outer patch are repeated every 72 degrees, a fifth of a turn. They meet the
 * corners of the pentagon because those lie about 15 units from the middle, as does the seam's
 * start at (50, 35).
 */
export const football = group(
  dot(50, 50, 44, slate),
  dot(50, 50, 41, white),
  blob('M50 35 L64 46 L59 62 L41 62 L36 46 Z', ink),
  ...[0, 72, 144, 216, 288].map((angle) =>
    turned(angle, 50, 50, line('M50 35 L50 20', ink, 3), blob('M37 11 Q50 6 63 11 L50 20 Z', ink)),
  ),
)

/**
 * Separate from the bowl, so that a scene can use the bowl and draw its own pair.
 */
export const chopsticks = line('M40 44 L94 10 M46 48 L97 24', red, 4.5)
/**
 * The middle heap is 7 units higher. Each sand dot is 2 larger than its paper dot and 1 higher, so
 * the rim is 3 units thick at the top and 1 at the bottom. The bowl comes afterwards and hides the
 * lower part of the rice.
 */
export const riceBowl = group(
  ...[28, 48, 68].map(
    (x) => dot(x, x === 48 ? 44 : 51, 18, sand) + dot(x, x === 48 ? 45 : 52, 16, paper),
  ),
  box(34, 82, 30, 10, 3, navy),
  blob('M8 54 L90 54 Q86 86 49 86 Q12 86 8 54 Z', blue),
  line('M22 66 Q29 60 36 66 T50 66 T64 66 T76 65', white, 3),
)

/**
 * The same triangle twice; the strokes alone make it plump. Widths of 34 and 27 reach 17 and 13.5
 * units outwards, which leaves a border of 3.5. The lower edge is at 74 + 17 = 91, where the dark
 * band ends too.
 */
export const riceBall = group(
  blob('M50 24 L79 74 L21 74 Z', sand, 34),
  blob('M50 24 L79 74 L21 74 Z', paper, 27),
  box(34, 62, 32, 29, 4, pine),
  dot(39, 49, 3, ink),
  dot(61, 49, 3, ink),
  line('M46 53 Q50 57 54 53', ink, 2.5),
)

/**
 * Saucer first, then the cup on it. The two ovals on top are the rim and the drink, and have to
 * follow the cup to lie over its upper edge.
 */
export const teacup = group(
  line('M38 28 Q30 20 38 14 Q42 10 39 6 M58 28 Q50 20 58 14 Q62 10 59 6', stone, 4.5),
  oval(50, 87, 40, 8, wood),
  blob('M20 42 L80 42 Q80 86 60 86 L40 86 Q20 86 20 42 Z', green),
  oval(50, 42, 31, 8, pine),
  oval(50, 43, 26, 5, lime),
  line('M34 58 L36 73 M50 60 L50 76 M66 58 L64 73', lime, 3.5),
)

/**
 * The leaf and stem come last, to overlap the top of the fruit at y 23.
 */
export const tangerine = group(
  oval(50, 58, 42, 35, orange),
  line('M20 52 Q23 40 35 35', '#ffc083', 5),
  ...[
    [68, 66],
    [76, 58],
    [75, 72],
  ].map(([x, y]) => dot(x!, y!, 1.8, brick)),
  blob('M50 27 Q56 4 84 11 Q78 32 50 27 Z', green),
  line('M50 28 L47 17', bark, 5),
)

/**
 * Each radius is half its straight edge, 88 / 2 = 44 and 72 / 2 = 36, so the arcs are exact half
 * circles. Widening an edge means changing its radius as well.
 */
export const tangerineSlice = group(
  blob('M6 40 L94 40 A44 44 0 0 1 6 40 Z', orange),
  blob('M14 42 L86 42 A36 36 0 0 1 14 42 Z', gold, 1),
  line('M50 42 L50 77 M50 42 L25 67 M50 42 L75 67 M13 41 L87 41', paper, 3),
)

/**
 * A drawing, not to be confused with the theme's `palette`, which gives `PAINT` its white.
 */
export const palette = group(
  blob('M50 10 C104 10 106 66 76 62 C58 60 70 90 46 90 C-8 88 -8 10 50 10 Z', sand),
  dot(24, 48, 9, red),
  dot(40, 28, 9, gold),
  dot(63, 27, 9, green),
  dot(80, 44, 8, blue),
  dot(42, 70, 8, white),
)

/**
 * Five cards fan out around (50, 80) at -52, -26, 0, 26 and 52 degrees. The fan is even only with
 * five colours: a sixth would stand at 78. Later cards lie over earlier ones, and the dot at the
 * pivot holds them together.
 */
export const swatches = group(
  ...[violet, blue, green, gold, red].map((color, index) =>
    turned(
      -52 + index * 26,
      50,
      80,
      box(38, 22, 24, 68, 6, white),
      box(40.5, 24.5, 19, 42, 4, color),
    ),
  ),
  dot(50, 80, 4, slate),
)

/**
 * The top parts go behind the body, which hides their lower edges. The band has square corners so
 * that it ends flush with the body's sides. The lens is three discs on one centre, from the
 * largest to the smallest.
 */
export const camera = group(
  box(30, 18, 34, 20, 6, slate),
  box(14, 22, 11, 10, 3, red),
  box(5, 28, 90, 56, 12, slate),
  box(5, 43, 90, 27, 0, navy),
  dot(50, 56, 23, stone),
  dot(50, 56, 17, ink),
  dot(50, 56, 10, blue),
  dot(45, 51, 4, white),
  dot(83, 36, 4, gold),
)

export const gamepad = group(
  blob(
    'M28 28 L72 28 C96 28 104 80 86 80 C76 80 72 66 64 66 L36 66 C28 66 24 80 14 80 C-4 80 4 28 28 28 Z',
    violet,
  ),
  line('M20 48 L38 48 M29 39 L29 57', white, 6),
  dot(66, 53, 5.5, gold),
  dot(77, 43, 5.5, lime),
)

/**
 * The lid covers the knot of the bow at y 32. The brick box shows only between the lid's end at 50
 * and the red front's start at 54, as a shadow. The ribbon is last, to run over both.
 */
export const gift = group(
  line('M50 32 C20 34 26 0 42 16 Z M50 32 C80 34 74 0 58 16 Z', gold, 7),
  box(16, 44, 68, 48, 6, brick),
  box(16, 54, 68, 38, 6, red),
  box(9, 31, 82, 19, 5, red),
  box(42, 31, 16, 61, 0, gold),
)

/**
 * The star's middle is at 36 + 14 = 50 and 44 + 14 = 58, the middle of the case without its
 * handle.
 */
export const suitcase = group(
  line('M36 30 L36 15 L64 15 L64 30', bark, 7),
  box(7, 28, 86, 60, 11, blue),
  box(22, 28, 8, 60, 0, navy),
  box(70, 28, 8, 60, 0, navy),
  at(36, 44, 0.28, star),
)

/**
 * The canopy hides the upper part of the stick. The pale panel repeats the red edge's points at
 * (35, 54) and (65, 54) and the curve between them, so both paths have to change together.
 */
export const umbrella = group(
  line('M50 8 L50 82 Q50 93 41 93 Q33 93 33 85', bark, 5),
  blob('M6 54 C8 2 92 2 94 54 Q80 44 65 54 Q50 44 35 54 Q20 44 6 54 Z', red),
  blob('M50 15 Q33 28 35 54 Q50 44 65 54 Q67 28 50 15 Z', paper, 2),
)

/**
 * Centred on the point, not placed by a corner of a 100 unit square. It is 12 units high at size
 * 1, or about 17 at 1.4.
 */
export const drop = (x: number, y: number, size = 1) =>
  at(x, y, size, blob('M0 -6 Q8 5 0 6 Q-8 5 0 -6 Z', sky, 1))

export const boot =
  blob('M50 10 L86 10 L86 88 L12 88 Q8 62 50 56 Z', gold, 8) + box(6, 84, 86, 12, 5, orange)

/**
 * One path makes both hands, with its bend at the centre. The longer points straight up and the
 * shorter about 120 degrees round, which reads as four o'clock.
 */
export const clock = group(
  dot(50, 50, 45, red),
  dot(50, 50, 36, paper),
  ...[0, 90, 180, 270].map((angle) => turned(angle, 50, 50, dot(50, 20, 2.5, wood))),
  line('M50 29 L50 50 L66 59', ink, 6),
)

/**
 * The red head is drawn after the paper and covers its top, so the free area runs from 36 to 87
 * and the character is centred near its middle. It depends on a font, so this can't be animated.
 */
export const calendar = group(
  box(9, 14, 82, 78, 12, sand),
  box(14, 30, 72, 57, 8, paper),
  box(9, 14, 82, 22, 10, red),
  line('M30 8 L30 22 M70 8 L70 22', slate, 6),
  label('月', 50, 61, 42, ink),
)

/**
 * The left end of the beam is 14 units lower, and its pan hangs lower by the same 14, since all
 * strings drop 32. The larger weight is on that side. The pans come last, to cover the undersides
 * of the weights.
 */
export const scales = group(
  line('M50 16 L50 88 M32 90 L68 90 M18 32 L82 18', bark, 6),
  line('M5 64 L18 32 L31 64 M69 50 L82 18 L95 50', wood, 2.5),
  dot(18, 56, 10, red),
  dot(82, 45, 6, green),
  blob('M3 64 L33 64 Q18 84 3 64 Z M67 50 L97 50 Q82 70 67 50 Z', gold),
)

/**
 * The snow begins at the summit's own two corners, (38, 24) and (62, 24), so the peak has to be
 * moved in both paths.
 */
export const fuji = group(
  blob('M2 84 Q26 60 38 24 L62 24 Q74 60 98 84 Z', blue),
  blob(
    'M38 24 L62 24 Q65 36 70 46 L60 42 L55 51 L48 42 L40 50 L37 42 L30 46 Q35 36 38 24 Z',
    white,
  ),
)

/** Its picture is a square of 100 units too. */
export const photo = (picture: string) =>
  group(
    box(9, 5, 82, 91, 5, sand),
    box(11, 7, 78, 87, 4, white),
    at(17, 13, 0.66, box(0, 0, 100, 100, 3, ice), picture),
  )

/**
 * Made to fill a `photo`: the slopes run from 1 to 99, and a stroke of 2 adds the missing unit on
 * each side and at the bottom.
 */
export const hills = group(
  dot(74, 26, 12, gold),
  blob('M1 66 Q30 26 62 68 L62 99 L1 99 Z', green, 2),
  blob('M1 92 Q60 44 99 66 L99 99 L1 99 Z', lime, 2),
  line('M72 68 L72 54', bark),
  dot(72, 50, 9, pine),
)

/**
 * The dark feet come after the pillars and cover their round ends.
 */
export const torii = group(
  line('M27 26 L23 92 M73 26 L77 92', red, 10),
  box(12, 38, 76, 9, 2, red),
  box(45, 24, 10, 16, 0, brick),
  blob('M8 19 Q50 28 92 19 L89 27 Q50 33 11 27 Z', red),
  line('M4 14 Q50 25 96 14', ink, 6),
  box(16, 86, 14, 11, 2, ink),
  box(70, 86, 14, 11, 2, ink),
)

/**
 * The rim of the pot is drawn last, and hides both the end of the stem and the top edge of the
 * pot.
 */
export const sprout = group(
  line('M50 66 L50 38', pine, 5),
  blob('M50 44 Q20 48 16 20 Q46 16 50 44 Z', green),
  blob('M50 38 Q52 6 86 10 Q84 42 50 38 Z', lime),
  blob('M29 68 L71 68 L66 95 L34 95 Z', wood),
  box(23, 60, 54, 13, 4, bark),
)

export const scholarsCap = group(
  blob('M26 46 L74 46 L74 66 Q50 78 26 66 Z', ink),
  blob('M50 20 L96 38 L50 56 L4 38 Z', navy),
  line('M50 38 L84 45 L84 64', gold, 3),
  box(80, 62, 8, 14, 3, gold),
)

/**
 * The foot of the pole is at (24, 94). In the `advanced` stage that lands at about (61, 31), on
 * the mountain's summit, so the two have to be moved together.
 */
export const flag = line('M24 8 L24 94', bark, 6) + blob('M28 10 L86 28 L28 48 Z', red)

/*
 * Lays out buttons and chips in their various looks, each state being a function that builds its
 * elements when called. Two helpers make the grids, one row for each size and one button for each
 * variant, and a flag turns the same grid into the disabled one or the one over media. The
 * handlers passed here are empty, so a press changes nothing.
 */
import { View } from 'react-native'
import { t } from '@/i18n/translator'
import { AppButton } from './AppButton'
import { BrandIcon } from './BrandIcon'
import { Button } from './Button'
import type { ButtonSize, ButtonVariant } from './Button'
import { Chip } from './Chip'
import { CourseAction } from './CourseActionButton'
import type { ComponentStates } from './gallery/componentStates'
import { Text } from './Text'

/**
 * The types of these two lists reject a wrong name but not a missing one, so a new variant or size
 * has to be added by hand.
 */
const VARIANTS: ButtonVariant[] = ['default', 'outline', 'secondary', 'plain', 'link']
const SIZES: ButtonSize[] = ['content', 'sm', 'default', 'lg', 'icon', 'status']
const nothing = () => {}
const row = 'flex-row flex-wrap items-center gap-2'

/**
 * The size 'icon' gets a picture in place of the variant's name, and aria-label then carries the
 * name. The picture's colour is chosen here to suit the button: action-foreground on 'default',
 * ink on the others. The key on the row serves the map over SIZES.
 */
const buttonRow = (size: ButtonSize, disabled = false) => (
  <View key={size} className={row}>
    {VARIANTS.map((variant) => (
      <Button
        key={variant}
        variant={variant}
        size={size}
        disabled={disabled}
        onPress={nothing}
        aria-label={variant}
      >
        {size === 'icon' ? (
          <BrandIcon
            name="vocab.add"
            size={20}
            className={variant === 'default' ? 'text-action-foreground' : 'text-ink'}
          />
        ) : (
          <Text>{variant}</Text>
        )}
      </Button>
    ))}
  </View>
)

export const buttonStates: ComponentStates = {
  name: 'Button',
  states: {
    'every size and variant': () => <View className="gap-3">{SIZES.map((s) => buttonRow(s))}</View>,
    // One size is enough here: the row still runs through every variant.
    disabled: () => buttonRow('default', true),
  },
}

/**
 * The const assertions keep the sizes and variants as literal types; as plain strings they would
 * not fit AppButton's properties. The icon-only button that ends each row has no text and is named
 * by accessibilityLabel.
 */
const appButtons = (onMedia: boolean) =>
  (['sm', 'md', 'lg'] as const).map((size) => (
    <View key={size} className={row}>
      {(['primary', 'secondary', 'outline', 'ghost'] as const).map((variant) => (
        <AppButton key={variant} size={size} variant={variant} onMedia={onMedia}>
          {t('继续')}
        </AppButton>
      ))}
      <AppButton size={size} variant="secondary" isIconOnly accessibilityLabel={t('关闭')}>
        <BrandIcon name="nav.close" size={20} />
      </AppButton>
    </View>
  ))

export const appButtonStates: ComponentStates = {
  name: 'AppButton',
  states: {
    'every size and variant': () => appButtons(false),
    disabled: () => <AppButton isDisabled>{t('继续')}</AppButton>,
  },
}

/**
 * Apart from appButtonStates, because ground belongs to a whole object and not to a single state.
 */
export const mediaButtonStates: ComponentStates = {
  name: 'AppButton over media',
  ground: 'media',
  states: { 'every size and variant': () => appButtons(true) },
}

/**
 * The long label is a fixed string, not a translated one, so it stays too long in every interface
 * language.
 */
export const chipStates: ComponentStates = {
  name: 'Chip',
  states: {
    'selected, not selected, disabled, too long': () => (
      <View className={row}>
        <Chip label={t('全部')} selected onPress={nothing} />
        <Chip label="N5" selected={false} onPress={nothing} />
        <Chip label={t('已掌握')} selected={false} disabled onPress={nothing} />
        <Chip
          label="Words from the clips that I saved during the last week"
          selected={false}
          onPress={nothing}
        />
      </View>
    ),
  },
}

/**
 * The last two buttons name no tone, so they show the default one, once disabled and once with a
 * label longer than usual.
 */
export const courseActionStates: ComponentStates = {
  name: 'CourseAction',
  states: {
    tones: () => (
      <View className="gap-3">
        {(['action', 'secondary', 'correct', 'incorrect'] as const).map((tone) => (
          <CourseAction key={tone} tone={tone} label={t('继续学习')} onPress={nothing} />
        ))}
        <CourseAction disabled label={t('继续学习')} onPress={nothing} />
        <CourseAction label="Go on with the last lesson of this chapter" onPress={nothing} />
      </View>
    ),
  },
}

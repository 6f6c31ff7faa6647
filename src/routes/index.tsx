import { Text, View } from 'react-native'

export default function Start() {
  return (
    <View className="flex-1 items-center justify-center bg-background">
      <Text className="text-lg text-foreground">Pelto</Text>
    </View>
  )
}

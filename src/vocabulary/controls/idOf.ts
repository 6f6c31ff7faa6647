export const idOf = ({ id }: { id: string }) => id

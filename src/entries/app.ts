import '../components/theme.css'

console.log('app')

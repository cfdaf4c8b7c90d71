import '../components/theme.css'

console.log('signIn')
